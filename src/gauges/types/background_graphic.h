#pragma once

#include <wx/image.h>

#include "gauges/gauge.h"

class Graphic;

/// A graphic of the setup as a member of a gauge shows it: on request without the pixels of one colour.
///
/// Whenever the picture may be another one, the gauge is loaded again. One that takes the picture's size says
/// so in its `recalculate`:
///
///     if (background.isShown()) takeSize(background.image().GetSize());
class BackgroundGraphic : public quor::GuardedObject {
  public:
    explicit BackgroundGraphic(Gauge& owner) : owner(owner) {}

    /// These three belong into the owner's functions of their names.
    void add() { owner.writeValues(maskColour, isMasked); }
    void load();
    void defineProperties(GaugeProperties& rows);

    /// For a gauge that finds its graphic in another way than by its reference: `load` and
    /// `defineProperties` without the graphic, and a graphic that isn't written.
    void loadMask();
    void defineMaskProperties(GaugeProperties& rows);
    void show(const quor::GuardedPtr<Graphic>& wanted);

    quor::GuardedPtr<Graphic> graphic() const { return shown; }
    /// One undo step. An empty pointer takes the graphic away.
    void setGraphic(const quor::GuardedPtr<Graphic>& wanted);

    bool isShown() const { return image().IsOk(); }
    /// Invalid without a graphic.
    const wxImage& image() const;
    /// At the renderer's origin.
    void draw(GaugeRenderer& renderer) const;

  private:
    Gauge& owner;
    VidProperty<VID_BK_RGB, quor::ColourRgba> maskColour{{255, 0, 255}};
    VidProperty<VID_TRANSPARENT, bool> isMasked{false};
    quor::GuardedPtr<Graphic> shown;

    // The last answer, and what it was made from.
    mutable wxImage built;
    mutable wxImage builtFrom;
    mutable std::optional<quor::ColourRgba> builtWithout;
};

/// A copy in which the pixels of a colour are transparent. The others keep their alpha.
wxImage colourKeyBitmap(const wxImage& source, quor::ColourRgba key);
