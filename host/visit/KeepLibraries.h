#pragma once

namespace visit {

// The leak check names its finds by library, so the drawing drivers must still be there at the end.
void keepLibrariesLoaded();

} // namespace visit
