/*
 * Works out who uses a pin and describes the result for a table row. `PinRouting::compute`
 * evaluates the resistor first, then lets `PinUsers` collect names from numbered options, options
 * that select the pin, options that point to its channels, and the declared conditions. Scripts
 * run through `evaluate`, which gathers their errors instead of passing the exceptions on. The
 * number of names then decides whether the pin is shared, and errors outrank sharing in the choice
 * of colour.
 */
#include "ecu/extension/pin_routing.h"

#include <algorithm>
#include <cmath>

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

constexpr quor::ColourRgba errorColour{255, 0, 0}, sharedOutputColour{255, 127, 0},
    sharedInputColour{255, 255, 0};

// A positive value is a pull-up and a negative one a pull-down. Other sizes below 1000, and NaN,
// give no text. For 4700 the quotient 4.7 becomes "4k7Ω ↑PU", while -10000 is a multiple of 1000
// and gives "10kΩ ↓PD".
String resistorText(double ohms, bool isComputed) {
    if (ohms == 0) return isComputed ? quor::translate("Disabled") : String();
    const double size = std::trunc(std::abs(ohms));
    if (!(size >= 1000)) return {};
    const String label = ohms > 0 ? "↑PU" : "↓PD";
    String thousands = quor::formatDouble(size / 1000);
    if (std::fmod(size, 1000) == 0) return quor::translate("%0k\u2126 ").arg(thousands).text() + label;
    thousands.Replace(wxS("."), wxS("k"));
    return quor::translate("%0\u2126").arg(thousands).text() + " " + label;
}

/// Finds the users of a pin.
class PinUsers {
  public:
    // Keeps references only, so it must not outlive its arguments. The calibration must have a
    // definition, which `compute` checks first.
    PinUsers(const ICalibration& calibration, const EcuDefExtension& extension, const edx::Pin& pin)
        : calibration(calibration), definition(*calibration.definition()), extension(extension), pin(pin) {}

    String errors;

    quor::StringList names() {
        if (pin.fuel) addIfOn(numbered("Fuel ", *pin.fuel));
        // If a "Coil" option exists, it alone decides, even when it is off; "Ign" is the fallback
        // for definitions without it.
        if (pin.ign)
            addIfOn(numbered("Coil ", *pin.ign) ? numbered("Coil ", *pin.ign) : numbered("Ign ", *pin.ign));
        const std::vector<DataRef> channels = channelRanges();
        for (const Option& option : definition.items<Option>())
            if (selectsPin(option) || namesChannel(option, channels)) add(option);
        quor::StringList all;
        // `isNamedUser` can still add to `options`, so this loop has to run before the options are
        // listed.
        for (const edx::UsedIf& use : pin.usedIf)
            if (isNamedUser(use)) all.push_back(use.func.empty() ? use.expr.text : use.func);
        for (const auto& [address, option] : options) all.push_back(option->displayName(&calibration));
        return all;
    }

    std::optional<double> evaluate(const std::string& script) {
        try {
            FormulaA2LVM formula;
            formula.compile(script, &calibration, nullptr);
            return formula.evaluate();
        } catch (const std::exception& error) {
            // Only the first error gets the prefix; later ones start on a new line.
            errors += (errors.empty() ? quor::translate("ERROR: ") : "\n") + String(error.what()) +
                      quor::translate(" in script: ") + String(script);
            return std::nullopt;
        }
    }

  private:
    const Option* numbered(const char* name, int number) const {
        return definition.find<Option>(name + quor::toString(number));
    }
    bool isOn(const Option* option) const {
        return option && option->readRaw(defaultPosition, &calibration).value.payload != 0;
    }
    // With the start address as the key, an option is listed once even if several rules find it.
    // Two options at one address count as one user, named after the one added last.
    void add(const Option& option) { options[option.storage().dataRef.startKey()] = &option; }
    void addIfOn(const Option* option) {
        if (isOn(option)) add(*option);
    }

    bool selectsPin(const Option& option) const {
        const auto value = [&] { return selectedPinNumber(option, &calibration); };
        // A negative number selects the same pin, inverted.
        const auto selects = [&](PinKind kind, std::optional<int> first, std::optional<int> second) {
            if (!first || !option.isPinKind(kind)) return false;
            // The widening keeps the absolute value defined for the lowest `int`. In the next
            // line, comparison with an empty second number is false.
            const int64_t number = std::abs(int64_t(value()));
            return number == first || number == second;
        };
        if (pin.a2d && option.isPinKind(PinKind::A2dInput) && value() == pin.a2d) return true;
        if (selects(PinKind::PwmSelect, pin.pwm, {})) return true;
        // A pin that has only the second number uses it as the first, since `selects` gives up on
        // an empty first number.
        if (selects(PinKind::OutputPin, pin.outPin ? pin.outPin : pin.outPin2, pin.outPin2)) return true;
        if (selects(PinKind::SwitchInput, pin.swt ? pin.swt : pin.swt2, pin.swt2)) return true;
        if (!pin.timer || !extension.timerOptions.matches(option)) return false;
        const edx::Timer* const timer = extension.timers.find(value());
        // With pin timer 3, an option set to 7 matches if timer 7 has 3 as its `tcAlias`.
        return value() == pin.timer || (timer && timer->tcAlias == pin.timer);
    }

    /// Returns the bytes of the channels that show the input of the pin.
    std::vector<DataRef> channelRanges() const {
        edx::Names channels;
        if (const edx::Timer* const timer = pin.timer ? extension.timers.find(*pin.timer) : nullptr)
            channels = timer->channels;
        if (const edx::A2D* const input = pin.a2d ? extension.a2ds.find(*pin.a2d) : nullptr)
            channels.push_back(input->channel);
        std::vector<DataRef> ranges;
        for (const std::string& name : channels)
            if (const Parameter* const channel = definition.find<Parameter>(name))
                ranges.push_back(channel->storage().dataRef);
        return ranges;
    }

    // An option that holds a com code uses the pin if the bytes named by the code overlap one of
    // the channels; a partial overlap is enough.
    bool namesChannel(const Option& option, const std::vector<DataRef>& channels) const {
        if (channels.empty() || !option.isComCode(&calibration)) return false;
        const DataRef named = DataRef::fromComCode(option.readComCode(defaultPosition, &calibration));
        return std::ranges::any_of(channels, [&](const DataRef& channel) { return channel.overlaps(named); });
    }

    /// True if the use applies. An option without a text is added to `options` instead.
    bool isNamedUser(const edx::UsedIf& use) {
        // A script that fails counts as 0, so it names no user but leaves its error.
        if (use.option.empty()) return evaluate(use.expr.text).value_or(0) != 0;
        const Option* const option = definition.find<Option>(use.option);
        if (use.func.empty()) addIfOn(option);
        return !use.func.empty() && isOn(option);
    }

    const ICalibration& calibration;
    const Qin& definition;
    const EcuDefExtension& extension;
    const edx::Pin& pin;
    std::map<uint64_t, const Option*> options; ///< by their addresses
};

} // namespace

int selectedPinNumber(const MetaObject& option, const ICalibration* calibration) {
    return int(option.readRaw(defaultPosition, calibration).value.toInt64());
}

void PinRouting::compute(const ICalibration* calibration, const edx::Pin& pin) {
    const auto extension = calibration && calibration->definition() ? calibration->extension() : nullptr;
    // Returning before `computed` is set lets a later call try again once there is an extension.
    if (computed || !extension) return;
    PinUsers users(*calibration, *extension, pin);
    const auto ohms = pin.pullup.text.empty() ? std::nullopt : users.evaluate(pin.pullup.text);
    pullValue = ohms ? std::trunc(*ohms) : pin.pullup.value;
    pullText = resistorText(pullValue, !pin.pullup.text.empty());
    const quor::StringList names = users.names();
    routing = quor::join(names, ", ");
    // Copied only now, because `names` may have run more scripts that failed.
    errors = users.errors;
    shared = names.size() >= 2;
    computed = true;
    const bool isOutput =
        pin.dir == edx::PinDirection::Output || pin.dir == edx::PinDirection::InputAndOutput;
    colour = !errors.empty() ? errorColour
             : !shared       ? PinRouting().colour
             : isOutput      ? sharedOutputColour
                             : sharedInputColour;
}

} // namespace quorcom
