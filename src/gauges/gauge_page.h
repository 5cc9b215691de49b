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

/// The default colours and font for the gauges of a page.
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

/// The interface of a page for its gauges and their model. The page must outlive the model.
class GaugePage {
  public:
    virtual ~GaugePage() = default;

    virtual Setup& getSetup() const = 0;
    /// The item of the page. The items of its gauges are below it.
    virtual const quor::RCPtr<SetupItem>& item() const = 0;
    /// The page's number, such as PAGE_ALL_SCREENS, or 3 for the third screen.
    virtual uint16_t number() const = 0;
    /// The page's name for users.
    virtual quor::String displayName() const = 0;
    virtual const GaugeDefaults& defaults() const = 0;
    /// Returns the type for a value of VID_GAUGE. The type for an unknown value has no `make`.
    virtual const GaugeType& gaugeType(uint16_t code) const = 0;

    /// Called when a gauge looks different.
    virtual void onGaugeChanged(Gauge& gauge) = 0;
};
