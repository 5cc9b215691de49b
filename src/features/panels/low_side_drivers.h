#pragma once

#include <cstdint>
#include <vector>

#include "framework/models/field_traits.h"
#include "framework/models/random_access_model.h"
#include "setup/model/setup_item.h"

class Properties;
struct LowSideDriver;

/// Setups store these numbers.
enum class OutputDriveMode : uint8_t { OnOff, VariableFrequency, VariableDuty, VariableDutyAndFrequency };

bool isVariableFrequencyMode(OutputDriveMode mode);

/// The settings of an output that switches a load to ground. They are stored in a hidden gauge. If it is
/// missing, getters return defaults and setters do nothing. Each edit is one undo step.
///
/// The outputs of a group share one frequency.
class DriverOutput {
  public:
    static constexpr uint16_t fullDuty = 100;
    static constexpr uint16_t highestFrequency = 65535;

    /// Returns all outputs of the setup's display. They must not outlive the setup.
    static std::vector<DriverOutput> listAll(Setup& setup);

    const LowSideDriver& definition() const { return *driver; }
    /// Returns the hidden gauge, or null if it is missing.
    quor::RCPtr<SetupItem> item() const;
    bool isPwm() const;

    quor::String outputName() const;
    /// The user's name for the output; may be empty.
    quor::String displayName() const;
    void setDisplayName(const quor::String& name) const;

    quor::RCPtr<SetupItem> inputChannel() const;
    void setInputChannel(const quor::RCPtr<SetupItem>& channel) const;
    quor::RCPtr<SetupItem> frequencyInput() const;
    void setFrequencyInput(const quor::RCPtr<SetupItem>& channel) const;

    // Only for outputs with PWM

    OutputDriveMode mode() const;
    void setMode(OutputDriveMode newMode) const;
    bool isInverted() const;
    void setInverted(bool isOn) const;
    /// In percent, at most `fullDuty`.
    uint16_t duty() const;
    void setDuty(uint16_t percent) const;
    /// In hertz, at most `highestFrequency`.
    uint16_t frequency() const;
    void setFrequency(uint16_t hertz) const;

    // Only for outputs without PWM

    /// The clock of the frequency: the value of one of `definition().modes`, or 0 for none.
    uint8_t frequencySource() const;
    void setFrequencySource(uint8_t source) const;

    /// Returns all outputs of the group, or only this one if it isn't in a group.
    std::vector<DriverOutput> groupMembers() const;
    DriverOutput groupLeader() const { return groupMembers().front(); }
    bool groupUsesVariableFrequency() const;

    void defineProperties(Properties& set) const;

  private:
    DriverOutput(Setup& setup, const LowSideDriver& driver) : setup(&setup), driver(&driver) {}

    template <class T>
    T read(uint16_t vid) const;
    template <class T>
    void write(uint16_t vid, T value, const char* stepName) const;
    void setReferencedChannel(uint16_t number, const std::vector<DriverOutput>& outputs,
                              const quor::RCPtr<SetupItem>& channel) const;
    void definePwmProperties(Properties& set) const;
    void defineClockProperties(Properties& set) const;

    Setup* setup;
    const LowSideDriver* driver;
};

/// One column with the outputs' names.
class LowSideDriverModelTraits : public quor::FieldTraitsColumns<DriverOutput> {
  public:
    LowSideDriverModelTraits();
};

using LowSideDriverModel = quor::VectorModel<DriverOutput, LowSideDriverModelTraits>;
