#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace agg::svg {

class path_renderer;

/// Adds the outlines of the clip paths in an SVG text to a picture, and returns their indices by id. Clip
/// paths with the units `objectBoundingBox` are left out. Call it first, as clip paths may follow the
/// elements that use them.
std::map<std::string, int, std::less<>> add_clip_paths(path_renderer& target, std::string_view utf8);

} // namespace agg::svg
