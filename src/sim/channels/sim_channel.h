#pragma once

#include "framework/base/signal.h"
#include "framework/models/variant.h"
#include "setup/model/setup_item.h"
#include "sim/channels/sim_waveform.h"

class Channel;
class Properties;

/// A channel in the simulator: its simulated value, the waveform that changes the value, and whether the user
/// watches it. Of these, only the waveform is stored in the setup.
///
/// Once the channel has been removed, getters return defaults, and setters do nothing.
class SimChannel final : public quor::GuardedObject, private SetupNodeListener {
  public:
    struct Range {
        double minimum;
        double maximum;
    };

    explicit SimChannel(Channel& channel);
    SimChannel(const SimChannel&) = delete;
    ~SimChannel() override;

    /// Emitted when the channel's item has changed.
    const quor::Signal<> changed;

    /// Returns null once the channel has been removed.
    Channel* channel() const { return shown.get(); }
    /// Returns the item with the channel's settings and its waveform.
    const quor::RCPtr<SetupItem>& item() const { return valueItem; }
    quor::String name() const;
    /// Returns the name and the units of the value.
    quor::String label() const;
    quor::String comment() const;

    // The value

    quor::Variant value() const;
    void setValue(const quor::Variant& value);
    /// Sets the value by the number that gauges show, which may be in other units.
    void setShownValue(double number);
    quor::String valueText() const;

    /// True if the channel is an input, or is converted from an input.
    bool isSettable() const;
    bool isOnOff() const;
    /// Returns the range of the value. Empty if a knob can't set the value.
    std::optional<Range> range() const;
    /// Returns the number of possible values; 0 if they can't be counted.
    uint64_t valueCount() const;
    /// Returns the values that have names.
    std::vector<std::pair<quor::String, quor::Variant>> valueList() const;

    // The waveform. Each change is an undo step.

    const WaveformSettings& waveform() const { return generator.settings(); }
    const quor::String& formulaError() const { return generator.formulaError(); }
    /// Returns the name of the waveform's type, or "-" if there is none.
    quor::String waveformTypeText() const;

    void setWaveformType(WaveformType type);
    void setWaveformEnabled(bool isEnabled);
    void setWaveformRate(uint32_t milliseconds);
    void setWaveformStep(double step);
    void setWaveformMinimum(double minimum);
    void setWaveformMaximum(double maximum);
    void setWaveformFormula(const quor::String& formula);
    void defineProperties(Properties& set);

    /// Sets the value that the waveform has at a time in milliseconds. Returns true if the value has changed.
    bool updateWaveform(uint32_t time);

    // Whether a channel is watched is stored under its name, and so applies to all setups.

    bool isWatched() const;
    void setWatched(bool isOn);

  private:
    SetupChannel* valueChannel() const;
    void onNodeEvent(const SetupNodeEvent&) override;
    void reload();
    template <class Value>
    void changeWaveform(Value WaveformSettings::* setting, const Value& value, uint16_t vid,
                        const char* undoText);

    const quor::GuardedPtr<Channel> shown;
    const quor::RCPtr<SetupItem> valueItem;
    SimWaveform generator;
};

bool isChannelWatched(const Channel& channel);

/// True if an event is only about a channel's waveform, which isn't sent to displays.
bool isWaveformEvent(const SetupNodeEvent& event);
