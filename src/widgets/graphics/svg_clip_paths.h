#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace agg::svg {

class path_renderer;

/// Adds the outlines of all clip paths of an SVG text to a picture, and answers their indices by their ids.
/// They may stand behind what they clip, and refer to paths anywhere in the text.
std::map<std::string, int, std::less<>> add_clip_paths(path_renderer& target, std::string_view utf8);

} // namespace agg::svg
