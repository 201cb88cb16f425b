// Small pictures for tests of widgets, drawn by code and kept in the frame cache; and pictures of what tests show.
#pragma once

#include "engine/base/Color.h"
#include "engine/render/Texture.h"

#include <string>

namespace test {

// One colour.
void addPlain(const std::string& name, int width, int height, const engine::Color4B& color);
// A rounded box with a darker rim, for nine slices and round things.
void addRounded(const std::string& name, int width, int height, float radius, const engine::Color4B& color);

// Keeps the last frame as a picture when GALLERY names a folder.
void saveToGallery(const std::string& name);

} // namespace test
