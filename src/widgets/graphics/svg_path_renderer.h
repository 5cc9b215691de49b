#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <agg_color_rgba.h>
#include <agg_math_stroke.h>
#include <agg_path_storage.h>
#include <agg_trans_affine.h>
#include <wx/geometry.h>
#include <wx/image.h>

#include "widgets/graphics/svg_gradient.h"
#include "widgets/graphics/svg_path_tokenizer.h"

namespace agg::svg {

/// How a path is drawn.
struct path_attr {
    unsigned index = 0; ///< its first vertex
    rgba8 fill_color{0, 0, 0};
    rgba8 stroke_color{0, 0, 0};
    bool fill_flag = true;
    bool stroke_flag = false;
    bool visible = true;
    bool even_odd = false;
    line_join_e line_join = miter_join;
    line_cap_e line_cap = butt_cap;
    double miter_limit = 4;
    double stroke_width = 1; ///< in the path's own units
    double fill_opacity = 1;
    double stroke_opacity = 1;
    double opacity = 1;             ///< of all that the path draws
    trans_affine transform;         ///< from the path's units to those of the picture
    int image_index = -1;           ///< an image that fills the path, if any
    int clip_index = -1;            ///< an outline that takes the place of the image's own
    trans_affine clip_transform;    ///< the one in force where the outline was named
    std::string stroke_gradient_id; ///< paints in place of the colour unless it is empty
    std::string fill_gradient_id;
};

/// A picture of paths that is drawn at any size. Paths are drawn in the order in which they were begun, each
/// with the attributes that the top of a stack had when it ended. What is wrong is told by an
/// agg::svg::exception; the paths until then stay.
class path_renderer {
  public:
    path_renderer() = default;
    path_renderer(const path_renderer&) = delete;
    path_renderer& operator=(const path_renderer&) = delete;

    void push_attr();
    void pop_attr();
    path_attr& cur_attr();

    void begin_path();
    void end_path();

    void move_to(double x, double y, bool rel = false);
    void line_to(double x, double y, bool rel = false);
    void hline_to(double x, bool rel = false);
    void vline_to(double y, bool rel = false);
    void curve3(double x1, double y1, double x, double y, bool rel = false);
    void curve3(double x, double y, bool rel = false);
    void curve4(double x1, double y1, double x2, double y2, double x, double y, bool rel = false);
    void curve4(double x2, double y2, double x, double y, bool rel = false);
    void arc_to(double rx, double ry, double angle_in_degrees, bool large_arc, bool sweep, double x, double y,
                bool rel = false);
    void close_subpath() { storage.close_polygon(); }
    /// Appends the vertices of any AGG source.
    template <class Source>
    void add_shape(Source& source) {
        storage.concat_path(source);
    }
    /// Appends SVG path data.
    void parse_path(path_tokenizer& tokens);

    /// A colour replaces a gradient, and the other way round.
    void fill(const rgba8& colour);
    void stroke(const rgba8& colour);
    void fill_none() { cur_attr().fill_flag = false; }
    void stroke_none() { cur_attr().stroke_flag = false; }
    void fill_gradient(std::string_view id);
    void stroke_gradient(std::string_view id);

    void StartGradient(bool radial);
    void EndGradient();
    /// The one between its start and its end, else null.
    gradient* current_gradient() { return started_gradient; }
    /// The first with that id, else null.
    const gradient* find_gradient(std::string_view id) const;

    /// Makes a rectangle that is filled with the image out of the current path.
    void add_image(const wxImage& image, double x, double y, double width, double height);
    /// Begins an outline and answers its index.
    int new_clip_path();
    void add_clip_path(int index, std::string_view path_data, const trans_affine& matrix);

    /// Draws the picture as the matrix places it. Colours that fill paths are multiplied by the scale and get
    /// the offset added, unless the scale is 1.
    void render(qwx::AggSurface& target, const trans_affine& matrix, double opacity = 1,
                double colour_scale = 1, double colour_offset = 0) const;

    /// Holds all vertices, of invisible paths too; (1, 1, -1, -1) when there are none.
    wxRect2DDouble bounding_rect() const;

  private:
    struct placed_image {
        wxImage image;
        trans_affine matrix; // from its pixels to the picture
    };
    struct drawing {
        qwx::AggSurface& target;
        trans_affine matrix;
        double opacity;
        double colour_scale;
        double colour_offset;
    };

    /// The first control point of a curve that goes on smoothly; none without a current point.
    std::optional<point_d> smooth_control() const;
    void render_fill(const drawing& to, const path_attr& attr) const;
    void render_stroke(const drawing& to, const path_attr& attr) const;
    void render_image(const drawing& to, const path_attr& attr) const;
    void paint_gradient(const drawing& to, const std::string& id, double opacity) const;

    path_storage storage;
    std::vector<path_attr> paths;
    std::vector<path_attr> stack;
    bool path_begun = false;
    std::vector<std::unique_ptr<gradient>> gradients;
    gradient* started_gradient = nullptr;
    std::vector<placed_image> images;
    std::vector<path_storage> clips;
};

} // namespace agg::svg
