#include "setup/sensors/maths_sensor.h"

#include "maths/math_errors.h"
#include "maths/setup_script.h"
#include "setup/store/ids.h"

using qtr::DisplayOperator;

namespace {

void deleteIfPresent(SetupItemAdaptor& item, uint16_t vid) {
    if (item.hasValue(vid)) item.deleteValue(vid);
}

void saveEntry(SetupItemAdaptor item, const qtr::MathOperatorEntry& entry) {
    if (entry.code == DisplayOperator::Number) {
        item.changeValueT<double>(VID_DOUBLE, entry.constant);
        deleteIfPresent(item, VID_OPERATOR);
    } else {
        item.changeValueT<int16_t>(VID_OPERATOR, entry.isInput() ? int16_t(0) : int16_t(entry.code));
        deleteIfPresent(item, VID_DOUBLE);
    }
}

quor::String printedFormula(const SetupItemAdaptor& sensor) {
    try {
        return loadMathFormula(sensor).scriptText();
    } catch (const qtr::MathVMException&) {
        return {}; // the log has told what is wrong with it
    }
}

quor::StringList inputNames(const SetupItemAdaptor& channel) {
    quor::StringList names;
    for (uint16_t number = 1; const SetupItemAdaptor reference = channel.findReferenceItem(number); ++number)
        names.push_back(reference.getString(VID_NAME));
    return names;
}

} // namespace

qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor) {
    qtr::MathOperatorList formula;
    unsigned inputs = 0;
    for (const SetupItemAdaptor item : sensor.childRange(TID_GROUP)) {
        if (const auto code = item.getValueTP<int16_t>(VID_OPERATOR)) {
            formula.entries.push_back(*code <= 0 ? qtr::MathOperatorEntry::input(inputs++)
                                                 : qtr::MathOperatorEntry{DisplayOperator(*code)});
        } else if (const auto constant = item.getValueTP<double>(VID_DOUBLE)) {
            formula.entries.push_back({DisplayOperator::Number, *constant});
        }
    }
    return formula;
}

quor::String getMathScript(const SetupItemAdaptor& sensor) {
    for (const uint16_t vid : {VID_MATH_FUNCTION_SRC, VID_LONG_VARSTR}) {
        const quor::String script = sensor.getString(vid);
        if (!script.empty()) return script;
    }
    return printedFormula(sensor);
}

quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel) {
    return qtr::nameScriptInputs(getMathScript(sensor), inputNames(channel));
}

bool setMathScript(SetupItemAdaptor sensor, const quor::String& script) {
    const qtr::SetupScript parsed = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed);
    if (!parsed.result.ok) return false;
    const auto entries = parsed.formula.toOperatorList().entries;
    sensor.changeString(VID_MATH_FUNCTION_SRC, script);
    sensor.setItemCount(TID_GROUP, entries.size());
    for (uint32_t index = 0; index < entries.size(); ++index)
        saveEntry(sensor.getItem(TID_GROUP, index), entries[index]);
    return true;
}
