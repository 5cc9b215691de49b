#pragma once

#include "framework/base/signal.h"
#include "framework/models/variant.h"
#include "setup/model/setup_item.h"
#include "sim/channels/sim_waveform.h"

class Channel;
class Properties;

/// A channel as the simulator's user meets it: its value, the waveform that drives it, and whether it is
/// watched. Waveforms are a part of the setup; values and watching aren't.
///
/// Once its channel is gone, it answers defaults and takes nothing.
class SimChannel final : public quor::GuardedObject, private SetupNodeListener {
  public:
    struct Range {
        double minimum;
        double maximum;
    };

    explicit SimChannel(Channel& channel);
    SimChannel(const SimChannel&) = delete;
    ~SimChannel() override;

    /// Anything of its item has changed, also by undo.
    const quor::Signal<> changed;

    /// Null once it is gone.
    Channel* channel() const { return shown.get(); }
    /// Of the family's member that the user made, which has value and waveform.
    const quor::RCPtr<SetupItem>& item() const { return valueItem; }
    quor::String name() const;
    /// With the units of its values and its waveform, which may not be those in which others show it.
    quor::String label() const;
    quor::String comment() const;

    // Its value

    quor::Variant value() const;
    void setValue(const quor::Variant& value);
    quor::String valueText() const;

    /// False for what the display decides: logic channels and notifications.
    bool isSettable() const;
    bool isOnOff() const;
    /// Nothing unless it has two finite ends that differ.
    std::optional<Range> range() const;
    /// 0 where they can't be counted.
    uint64_t valueCount() const;
    /// Those that have names.
    std::vector<std::pair<quor::String, uint64_t>> valueList() const;

    // Its waveform. Each change is an undo step.

    const WaveformSettings& waveform() const { return generator.settings(); }
    const quor::String& formulaError() const { return generator.formulaError(); }
    /// "-" for none.
    quor::String waveformTypeText() const;

    void setWaveformType(WaveformType type);
    void setWaveformEnabled(bool isEnabled);
    void setWaveformRate(uint32_t milliseconds);
    void setWaveformStep(double step);
    void setWaveformMinimum(double minimum);
    void setWaveformMaximum(double maximum);
    void setWaveformFormula(const quor::String& formula);
    void defineProperties(Properties& set);

    /// Sets the value that is due at a time in milliseconds. Whether that is another one.
    bool updateWaveform(uint32_t time);

    // Watching goes by the channel's name, in whatever setup.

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

/// Whether it tells of nothing but a channel's waveform, which no display gets.
bool isWaveformEvent(const SetupNodeEvent& event);
