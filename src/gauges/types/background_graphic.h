#pragma once

#include <wx/image.h>

#include "gauges/gauge.h"

class Graphic;

/// A graphic of the setup that a gauge shows. On request, the pixels of one colour are transparent.
///
/// Whenever the picture may have changed, the gauge is loaded again. A gauge that is as large as the picture
/// takes its size in `recalculate`:
///
///     if (background.isShown()) takeSize(background.image().GetSize());
class BackgroundGraphic : public quor::GuardedObject {
  public:
    explicit BackgroundGraphic(Gauge& owner) : owner(owner) {}

    /// The owner calls these three in its own functions with the same names.
    void add() { owner.writeValues(maskColour, isMasked); }
    void load();
    void defineProperties(GaugeProperties& rows);

    /// These three are for gauges that store their graphic in another way.
    void loadMask();
    void defineMaskProperties(GaugeProperties& rows);
    void show(const quor::GuardedPtr<Graphic>& wanted);

    quor::GuardedPtr<Graphic> graphic() const { return shown; }
    /// Stores the graphic in one undo step. Null removes it.
    void setGraphic(const quor::GuardedPtr<Graphic>& wanted);

    bool isShown() const { return image().IsOk(); }
    /// Returns an invalid image if there is no graphic.
    const wxImage& image() const;
    /// Draws the picture at the renderer's origin.
    void draw(GaugeRenderer& renderer) const;

  private:
    Gauge& owner;
    VidProperty<VID_BK_RGB, quor::ColourRgba> maskColour{{255, 0, 255}};
    VidProperty<VID_TRANSPARENT, bool> isMasked{false};
    quor::GuardedPtr<Graphic> shown;

    // The last result of `image`, and what it was made from.
    mutable wxImage built;
    mutable wxImage builtFrom;
    mutable std::optional<quor::ColourRgba> builtWithout;
};

/// Returns a copy in which the pixels of one colour are transparent.
wxImage colourKeyBitmap(const wxImage& source, quor::ColourRgba key);
