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

/// The attributes with which a path is drawn.
struct path_attr {
    unsigned index = 0; ///< the index of its first vertex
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
    double opacity = 1;             ///< applies to the whole path, with fill and stroke
    trans_affine transform;         ///< from the path's units to those of the picture
    int image_index = -1;           ///< the image that fills the path, or -1
    int clip_index = -1;            ///< the outline that clips the image, or -1
    trans_affine clip_transform;    ///< the transform of the element that refers to the clip path
    std::string stroke_gradient_id; ///< if not empty, this gradient replaces the colour
    std::string fill_gradient_id;
};

/// A picture of paths that can be drawn in any size. Each path has the attributes that are on top of the
/// stack when the path ends. Errors throw an agg::svg::exception.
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

    /// Set a colour or a gradient. Each replaces the other.
    void fill(const rgba8& colour);
    void stroke(const rgba8& colour);
    void fill_none() { cur_attr().fill_flag = false; }
    void stroke_none() { cur_attr().stroke_flag = false; }
    void fill_gradient(std::string_view id);
    void stroke_gradient(std::string_view id);

    void StartGradient(bool radial);
    void EndGradient();
    /// The gradient that has been started and not ended, or null.
    gradient* current_gradient() { return started_gradient; }
    /// Returns the first gradient with that id, or null.
    const gradient* find_gradient(std::string_view id) const;

    /// Turns the current path into a rectangle that is filled with an image.
    void add_image(const wxImage& image, double x, double y, double width, double height);
    /// Begins a clip path, and returns its index.
    int new_clip_path();
    void add_clip_path(int index, std::string_view path_data, const trans_affine& matrix);

    /// Draws the picture, placed by the matrix.
    void render(qwx::AggSurface& target, const trans_affine& matrix, double opacity) const;

    /// Returns the area of all vertices. It has a negative size if there are none.
    wxRect2DDouble bounding_rect() const;

  private:
    struct placed_image {
        wxImage image;
        trans_affine matrix; // from the image's pixels to the picture
    };
    struct drawing {
        qwx::AggSurface& target;
        trans_affine matrix;
        double opacity;
    };

    /// Returns the first control point of a curve that continues the last one smoothly, or nothing if there
    /// is no current point.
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
