#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"
#include "setup/model/setup_update_listener.h"
#include "setup/sensors/colour_gradient.h"

/// The gradient by which a channel's value colours a gauge. It is the last stage of the modifier chain behind
/// one of the gauge's references, and is read again only after that, the gauge or a shared preset has
/// changed.
class GaugeColourMap final : private SetupNodeListener, private SetupUpdateListener {
  public:
    GaugeColourMap();
    GaugeColourMap(const GaugeColourMap&) = delete;
    GaugeColourMap& operator=(const GaugeColourMap&) = delete;
    ~GaugeColourMap() override;

    /// What `value` last answered may no longer hold. Comes once, after the setup's update.
    quor::Signal<> changed;

    void attach(const quor::RCPtr<SetupItem>& gauge, uint16_t inputReference);
    void detach();

    /// Its style is none when the gauge has no colour map.
    const ColourGradient& value() const;
    /// The style none removes the stage. Throws quor::InternalException without a gauge.
    void setValue(const ColourGradient& gradient);

    /// The numbers that the map spans on a gauge with this range.
    ColourGradient::Range rangeOn(ColourGradient::Range gaugeRange) const;
    quor::ColourRgba colourAt(double number, ColourGradient::Range gaugeRange) const {
        return value().colourAt(number, rangeOn(gaugeRange));
    }
    /// The same, but without a map the number is the colour itself, as 0xRRGGBB with this alpha. No number is
    /// black.
    quor::ColourRgba directColour(double number, ColourGradient::Range gaugeRange, uint8_t alpha = 255) const;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;

    void read();
    void follow(quor::RCPtr<SetupItem>& followed, const quor::RCPtr<SetupItem>& item);

    // A removed gauge no longer knows its setup. Either of these tells that the setup is still there: the
    // first one after it was closed, the second one while it is destroyed.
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
