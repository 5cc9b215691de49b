#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"
#include "setup/model/setup_update_listener.h"
#include "setup/sensors/colour_gradient.h"

/// The gradient that colours a gauge by a channel's value. In the setup, it is the last modifier of one of
/// the gauge's inputs.
class GaugeColourMap final : private SetupNodeListener, private SetupUpdateListener {
  public:
    GaugeColourMap();
    GaugeColourMap(const GaugeColourMap&) = delete;
    GaugeColourMap& operator=(const GaugeColourMap&) = delete;
    ~GaugeColourMap() override;

    /// Emitted after an update of the setup that may have changed the gradient.
    quor::Signal<> changed;

    void attach(const quor::RCPtr<SetupItem>& gauge, uint16_t inputReference);
    void detach();

    /// Returns the gradient. Its style is None if the gauge has no colour map.
    const ColourGradient& value() const;
    /// Stores a gradient in the setup, or removes the colour map if the style is None.
    void setValue(const ColourGradient& gradient);

    /// Returns the range of numbers that the map covers on a gauge with this range.
    ColourGradient::Range rangeOn(ColourGradient::Range gaugeRange) const;
    quor::ColourRgba colourAt(double number, ColourGradient::Range gaugeRange) const {
        return value().colourAt(number, rangeOn(gaugeRange));
    }
    /// Returns the colour for a number, like `colourAt`. Without a colour map, the number itself is the
    /// colour, as 0xRRGGBB.
    quor::ColourRgba directColour(double number, ColourGradient::Range gaugeRange, uint8_t alpha = 255) const;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;

    void read();
    void follow(quor::RCPtr<SetupItem>& followed, const quor::RCPtr<SetupItem>& item);

    // A removed gauge doesn't know its setup, so `detach` uses `setup`, or `root` while the setup is being
    // destroyed.
    std::weak_ptr<Setup> setup;
    quor::RCPtr<SetupItem> root;

    quor::RCPtr<SetupItem> gaugeItem;
    quor::RCPtr<SetupItem> stage;
    quor::RCPtr<SetupItem> sensor;
    uint16_t reference;
    ColourGradient cached;
    std::optional<ColourGradient> preset;
    bool isStale = false;
    bool isChangePending = false;
};
