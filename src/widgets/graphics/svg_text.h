#pragma once

#include <string>
#include <string_view>

#include <agg_font_freetype.h>

#include "widgets/graphics/svg_path_renderer.h"

namespace agg::svg {

struct text_font {
    std::string family = "sans-serif";
    double size = 16;
    int weight = 400; ///< 400 is normal, 700 bold
    bool italic = false;
};

/// Adds texts to pictures as outlines of their letters.
class text_outliner {
  public:
    /// Adds a text to the current path. Its baseline begins at (x, y). Sets x to the text's end. Does nothing
    /// if there is no font.
    void add(path_renderer& target, std::string_view utf8, const text_font& font, double& x, double y);

  private:
    bool choose(const text_font& font);

    font_engine_freetype_int32 engine;
};

} // namespace agg::svg
