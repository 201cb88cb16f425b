// The file that says where the frames of a sheet lie, a property list:
//
//     frames     for each name: frame "{{x,y},{w,h}}", rotated, offset "{x,y}", sourceSize "{w,h}"; see SpriteFrame
//     metadata   textureFileName: the sheet, beside the list. Without it, the list's own name with ".png".
#pragma once

#include "engine/render/Texture.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace engine {

using FrameList = std::map<std::string, RefPtr<SpriteFrame>>;

// Of the given sheet, or else the list's own. Nothing when list or sheet is missing or broken; what is broken is
// logged, and so is a frame that is left out.
std::optional<FrameList> readFrameList(const std::string& path, Texture* sheet = nullptr);
// Without sheet and places, and quick enough for the thousands of frames that a game lists at its start.
std::vector<std::string> readFrameNames(const std::string& path);

} // namespace engine
