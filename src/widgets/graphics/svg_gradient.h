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

/// The colours of a gradient, in equal steps from start to end.
using colour_table = gradient_lut<color_interpolator<rgba8>, 256>;

/// A gradient of an SVG picture. It gets its stops and attributes while its element is read. `finish` then
/// computes its place.
class gradient {
  public:
    virtual ~gradient() = default;

    /// Adds a stop. The offset is limited to 0 to 1. If several stops have the same offset, the first one is
    /// used.
    void add_stop(double offset, const rgba8& colour);
    bool has_stops() const { return !stops.empty(); }

    void set_id(std::string_view text) { name = text; }
    const std::string& id() const { return name; }
    void set_attribute(std::string_view attribute, std::string_view value);
    std::optional<std::string> attribute(const std::string& name) const;

    /// The gradient's `gradientTransform`, to which `finish` adds the gradient's place.
    trans_affine& transform() { return matrix; }
    void finish() { matrix = placement() * matrix; }

    /// Returns the colours, with their alpha multiplied by `opacity`.
    colour_table colours(double opacity) const;
    /// Fills the shapes in the surface's rasterizer.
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

    std::vector<stop> stops; // sorted by offset
    std::map<std::string, std::string> attributes;
    std::string name;
    trans_affine matrix;
};

/// A gradient from (x1, y1) to (x2, y2).
class linear_gradient final : public gradient {
  private:
    trans_affine placement() const override;
    void fill(qwx::AggSurface& target, const trans_affine& to_gradient,
              const colour_table& colours) const override;
};

/// A gradient from (cx, cy) outwards to the radius r.
class radial_gradient final : public gradient {
  private:
    trans_affine placement() const override;
    void fill(qwx::AggSurface& target, const trans_affine& to_gradient,
              const colour_table& colours) const override;
};

} // namespace agg::svg
