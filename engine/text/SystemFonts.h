// The fonts that are installed beside the game, for the characters that its own fonts lack.
#pragma once

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace engine {

// In the order that the system prefers; null when none has the character. It has outlines, or pictures of one size, which is
// chosen already.
FT_FaceRec_* systemFaceWith(char32_t character, FT_LibraryRec_* library);

} // namespace engine
