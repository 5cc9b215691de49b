#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include <agg_color_rgba.h>
#include <agg_gradient_lut.h>
#include <agg_trans_affine.h>

namespace qwx {
class AggSurface;
}

namespace agg::svg {

/// The colours of a gradient, evenly from its start to its end.
using colour_table = gradient_lut<color_interpolator<rgba8>, 256>;

/// A gradient of an SVG picture. While its element is read it gets its stops and attributes; `finish` then
/// fixes where it lies.
class gradient {
  public:
    virtual ~gradient() = default;

    /// Offsets are brought into 0 to 1. Of several stops at one offset the first stays.
    void add_stop(double offset, const rgba8& colour);
    bool has_stops() const { return !stops.empty(); }

    void set_id(std::string_view text) { name = text; }
    const std::string& id() const { return name; }
    void set_attribute(std::string_view attribute, std::string_view value);
    std::optional<std::string> attribute(const std::string& name) const;

    /// From the gradient's own space to that of the path that it paints.
    trans_affine& transform() { return matrix; }
    void finish() { matrix = placement() * matrix; }

    /// The colours, each as opaque as it is and then by this factor.
    colour_table colours(double opacity) const;
    /// Fills what the surface's rasterizer holds. The second matrix leads from the path to pixels.
    void paint(qwx::AggSurface& target, const trans_affine& path_to_pixels,
               const colour_table& colours) const;

  protected:
    /// The gradient's own space reaches from -128 to 128.
    static constexpr double extent = 128;

    double number(const std::string& attribute, double otherwise) const;

  private:
    struct stop {
        double offset;
        rgba8 colour;
    };

    virtual trans_affine placement() const = 0;
    virtual void fill(qwx::AggSurface& target, const trans_affine& to_gradient,
                      const colour_table& colours) const = 0;

    std::vector<stop> stops; // by offset
    std::map<std::string, std::string> attributes;
    std::string name;
    trans_affine matrix;
};

/// Runs from (x1, y1) to (x2, y2).
class linear_gradient final : public gradient {
  private:
    trans_affine placement() const override;
    void fill(qwx::AggSurface& target, const trans_affine& to_gradient,
              const colour_table& colours) const override;
};

/// Runs from (cx, cy) outwards to the radius r.
class radial_gradient final : public gradient {
  private:
    trans_affine placement() const override;
    void fill(qwx::AggSurface& target, const trans_affine& to_gradient,
              const colour_table& colours) const override;
};

} // namespace agg::svg
