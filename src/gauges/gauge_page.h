#pragma once

#include <cstdint>

#include "framework/base/colour.h"
#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "graphics/fonts/gauge_font.h"

class Gauge;
class Setup;
class SetupItem;
struct GaugeType;

/// The colours and the font of a page. New gauges take them over, and so do those whose items have none.
struct GaugeDefaults {
    quor::ColourRgba screen{0, 0, 0};
    quor::ColourRgba background{22, 29, 31};
    quor::ColourRgba line{192, 192, 192};
    quor::ColourRgba fill{253, 184, 19};
    quor::ColourRgba text{192, 192, 192};
    quor::ColourRgba warning{255, 0, 0};
    GaugeFont font;

    bool operator==(const GaugeDefaults&) const = default;
};

/// What gauges and their model ask of the page on which they stand. It outlives the model.
class GaugePage {
  public:
    virtual ~GaugePage() = default;

    virtual Setup& getSetup() const = 0;
    /// The gauges' items stand below it.
    virtual const quor::RCPtr<SetupItem>& item() const = 0;
    /// Such as PAGE_ALL_SCREENS, or 3 for the third screen.
    virtual uint16_t number() const = 0;
    /// As users read it.
    virtual quor::String displayName() const = 0;
    virtual const GaugeDefaults& defaults() const = 0;
    /// The type of an item's VID_GAUGE. For a code that the program doesn't know, one without a maker.
    virtual const GaugeType& gaugeType(uint16_t code) const = 0;

    /// A gauge looks different now. Comes once for each gauge when an update of the setup ends: before the
    /// update listeners hear of that which were added after the model was made.
    virtual void onGaugeChanged(Gauge& gauge) = 0;
};
