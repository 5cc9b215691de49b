#include "setup/displaytypes/firmware_gate.h"

#include <algorithm>

#include "framework/base/translate.h"

namespace {

// ">=01?33" reads "01x33+".
std::string readableVersions(std::string expression) {
    constexpr size_t longestShortened = 7;
    if (expression.starts_with(">=") && expression.size() <= longestShortened)
        expression = expression.substr(2) + "+";
    std::ranges::replace(expression, '?', 'x');
    return expression;
}

} // namespace

quor::String FirmwareGate::description() const {
    const quor::String title = quor::translate("Supported by firmware versions:\n");
    if (versions.isValid()) return title + readableVersions(versions.text());
    return title + quor::translate(byDefault ? "All" : "None");
}
