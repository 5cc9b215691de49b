/*
 * Builds the rows of a property editor for a received signal. `defineCanSignalProperties` makes
 * one `CanSetupSignal` and copies it into the functions of each row, so that reads and writes go
 * through the signal's getters and setters, even after the function has returned. Labels and help
 * texts come from a table that is filled once and searched by the row's key. The choice lists for
 * value type and byte order are made here too.
 */
#include "can/receive/can_signal_properties.h"

#include <map>

#include "can/receive/can_multiplex_spin_box.h"
#include "framework/base/translate.h"
#include "maths/units_editor.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::String;
using quor::translate;

quor::ChoicePolicy<CanDataType> canValueTypeChoices() {
    return quor::ChoicePolicy<CanDataType>(
        quor::ChoiceList<CanDataType>{{translate("Unsigned Integer"), CanDataType::Unsigned},
                                      {translate("Signed Integer"), CanDataType::Signed},
                                      {translate("IEEE Float"), CanDataType::Float},
                                      {translate("IEEE Double"), CanDataType::Double}});
}

quor::ChoicePolicy<quor::CanEndian> canByteOrderChoices() {
    return quor::ChoicePolicy<quor::CanEndian>(quor::ChoiceList<quor::CanEndian>{
        {translate("BE/Motorola"), quor::CanEndian::Big}, {translate("LE/Intel"), quor::CanEndian::Little}});
}

namespace {

/// Returns the description of a property. All signals share it, as thousands of them may be selected.
const std::shared_ptr<const PropInfo>& signalProperty(std::string_view name) {
    // Filled at the first call and kept from then on, so the labels stay as they were translated
    // at that time.
    static const auto records = [] {
        // The keys are views, so they have to point to text that lives as long as the map, such as
        // the literals below.
        std::map<std::string_view, std::shared_ptr<const PropInfo>> all;
        const PropCategory heading{translate("Signal Properties"), "signal", {}};
        const auto add = [&](const char* key, const char* label, const String& description) {
            all[key] = std::make_shared<PropInfo>(
                quor::PropertyDescription(key, translate(label), description), heading);
        };
        // Takes a column name, which can differ from the row's key: "can_id" uses
        // "CanSignalsModel/ID".
        const auto help = [](const std::string& column) {
            return quor::helpId("CanSignalsModel/" + column).tip;
        };
        add("name", "Name", help("Signal"));
        add("can_id", "CAN ID", help("ID"));
        add("start_bit", "Start Bit", help("StartBit"));
        add("length", "Bit Length", help("Length"));
        add("value_type", "Value Type", help("ValueType"));
        add("byte_order", "Byte Order", help("ByteOrder"));
        add("multiplex", "Multiplexor", help("Multiplex"));
        add("scalar", "Multiplier", help("Scalar"));
        add("offset", "Offset", help("Offset"));
        add("reciprocal", "Reciprocal", help("Reciprocal"));
        add("base_units", "Base Units", help("BaseUnits"));
        add("initial_value", "Initial Value", help("InitialValue"));
        add("rate_ms", "Rate [ms]", help("Rate"));
        add("comment", "Comment", translate("Notes / comments about this signal"));
        return all;
    }();
    // Throws std::out_of_range for an unknown key, so each new row needs an entry above.
    return records.at(name);
}

} // namespace

// The channel item must not be null, as its setup supplies the unit system.
void defineCanSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& channel, bool isAlone) {
    using Signal = CanSetupSignal;
    const Signal signal(channel);
    // `get` and `put` may be member functions of the signal or callables that take it, as
    // `std::invoke` accepts both. `ofSignal` adapts the members of classes such as
    // `CanSignalPlace`.
    const auto add = [&](const char* name, auto policy, auto get, auto put) {
        using Value = std::invoke_result_t<decltype(get), const Signal&>;
        const auto read = [signal, get] { return std::invoke(get, signal); };
        const auto write = [signal, put](const Value& value) {
            // The setters would change a read-only signal, so this is tested at each write, not
            // just when the row is made.
            if (!signal.isReadOnly()) std::invoke(put, signal, value);
        };
        const auto property = set.addAccessorProperty(quor::functionAccessor(read, write), std::move(policy),
                                                      signalProperty(name));
        property->setEnabledWhen([signal] { return !signal.isReadOnly(); });
        return property;
    };
    // A damaged file may have a rate that is too large for the editor.
    const auto shownRate = [](const Signal& each) {
        // A plain cast would wrap: 4294967306 would show as 10. This shows 4294967295 instead.
        return uint32_t(std::min<uint64_t>(each.timing().rate(), std::numeric_limits<uint32_t>::max()));
    };
    const quor::StringPropertyPolicy text;
    const quor::UnsignedIntPolicy whole;
    const quor::RealPropertyPolicy real;
    const qtr::UnitsPropertyPolicy units(channel->getSetup().getUnitSystem());

    // With several channels the row is left out, so one edit can't try to give them all the same
    // name.
    if (isAlone) add("name", text, &Signal::name, &Signal::setName);
    // A signal without a layout that users may know gets no rows for its place, but still has
    // those for scaling, initial value and comment.
    if (signal.hasLayout()) {
        add("can_id", quor::CanIdPropertyPolicy(), &Signal::canId, &Signal::setCanId);
        // Bits count from 0, so 8 bytes give 63 as the upper bound, and 64 bytes give 511. The
        // bound is worked out once, for the frame type that the signal has now.
        add("start_bit", quor::BoundedIntPolicy(0, 8 * signal.place().frameBytes() - 1),
            ofSignal(&CanSignalPlace::bitOffset), ofSignal(&CanSignalPlace::setBitOffset));
        // The row is off for floating-point types, because `setBitLength` would ignore the number
        // entered and store 32 or 64.
        add("length", quor::BoundedIntPolicy(1, CanSignalPlace::mostBits),
            ofSignal(&CanSignalPlace::bitLength), ofSignal(&CanSignalPlace::setBitLength))
            ->setEnabledWhen([signal] { return !signal.isReadOnly() && !signal.place().isFloat(); });
        add("value_type", canValueTypeChoices(), ofSignal(&CanSignalPlace::dbcDataType),
            ofSignal(&CanSignalPlace::setDbcDataType));
        add("byte_order", canByteOrderChoices(), ofSignal(&CanSignalPlace::byteOrder),
            ofSignal(&CanSignalPlace::setByteOrder));
        add("multiplex", CanMultiplexPropertyPolicy(), ofSignal(&CanSignalMultiplexing::value),
            ofSignal(&CanSignalMultiplexing::set));
    }
    add("scalar", real, ofSignal(&CanSignalScaling::multiplier), ofSignal(&CanSignalScaling::setMultiplier));
    add("offset", real, ofSignal(&CanSignalScaling::offset), ofSignal(&CanSignalScaling::setOffset));
    add("reciprocal", quor::BoolPropertyPolicy(), ofSignal(&CanSignalScaling::isReciprocal),
        ofSignal(&CanSignalScaling::setReciprocal));
    add("base_units", units, ofSignal(&CanSignalScaling::units), ofSignal(&CanSignalScaling::setUnits));
    quor::StringPropertyPolicy numberOrNone;
    // Set as a function, so that the kind can follow the signal's state at the time of the call.
    numberOrNone.kind = [signal] { return signal.timing().initialValueKind(); };
    add("initial_value", numberOrNone, ofSignal(&CanSignalTiming::initialValueText),
        ofSignal(&CanSignalTiming::setInitialValueText));
    if (signal.hasLayout()) add("rate_ms", whole, shownRate, ofSignal(&CanSignalTiming::setRate));
    add("comment", text, &Signal::comment, &Signal::setComment);
}
