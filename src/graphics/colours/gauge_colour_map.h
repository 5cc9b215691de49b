#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"
#include "setup/model/setup_update_listener.h"
#include "setup/sensors/colour_gradient.h"

/// The gradient that colours a gauge by a channel's value. In the setup, it is the last modifier of one of
/// the gauge's inputs. It is read again only after the gauge, that modifier or the shared preset has changed.
class GaugeColourMap final : private SetupNodeListener, private SetupUpdateListener {
  public:
    GaugeColourMap();
    GaugeColourMap(const GaugeColourMap&) = delete;
    GaugeColourMap& operator=(const GaugeColourMap&) = delete;
    ~GaugeColourMap() override;

    /// Emitted at the end of an update of the setup that may have changed the result of `value`.
    quor::Signal<> changed;

    void attach(const quor::RCPtr<SetupItem>& gauge, uint16_t inputReference);
    void detach();

    /// Returns the gradient. Its style is None if the gauge has no colour map.
    const ColourGradient& value() const;
    /// Stores a gradient in the setup, or removes the colour map if the style is None. Throws
    /// quor::InternalException if no gauge is attached.
    void setValue(const ColourGradient& gradient);

    /// Returns the range of numbers that the map covers on a gauge with this range.
    ColourGradient::Range rangeOn(ColourGradient::Range gaugeRange) const;
    quor::ColourRgba colourAt(double number, ColourGradient::Range gaugeRange) const {
        return value().colourAt(number, rangeOn(gaugeRange));
    }
    /// Returns the colour for a number, like `colourAt`. Without a colour map, the number is the colour
    /// itself, as 0xRRGGBB with the given alpha. Returns black for NaN.
    quor::ColourRgba directColour(double number, ColourGradient::Range gaugeRange, uint8_t alpha = 255) const;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;

    void read();
    void follow(quor::RCPtr<SetupItem>& followed, const quor::RCPtr<SetupItem>& item);

    // A gauge that has been removed doesn't know its setup, so `detach` finds the setup by these two members.
    // The first one works after the setup was closed, the second one while the setup is being destroyed.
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
