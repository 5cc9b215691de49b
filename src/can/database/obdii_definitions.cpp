/*
 * Turns the names and identifiers of DBC messages into OBD-II parameters, formats parameter
 * numbers, and loads the built-in definitions from the program's resources.
 */
#include "can/database/obdii_definitions.h"

#include <charconv>
#include <sstream>

#include "can/database/import_dbc_model.h"
#include "framework/base/exception.h"
#include "framework/base/product.h"
#include "framework/base/resources.h"
#include "framework/base/translate.h"

namespace {

/// Returns the number in an option such as "M22".
uint8_t numberOfOption(const std::string& option, int base) {
    // Skips the letter, so the option must not be empty. Without valid digits the number stays 0,
    // and larger numbers are cut to 8 bits. "M22" with base 16 gives 0x22, which is 34.
    uint32_t number = 0;
    std::from_chars(option.data() + 1, option.data() + option.size(), number, base);
    return uint8_t(number);
}

} // namespace

ObdiiPidInfo parseObdiiMessageName(const std::string& name, uint32_t messageId) {
    constexpr std::string_view tag = "_OBDXX_";
    const size_t tagPlace = name.find(tag);
    // Without the tag, bit 0x400 hides the parameter and the low ten bits are its number: 0x40C is
    // the hidden parameter 0x0C.
    if (tagPlace == std::string::npos)
        return {.hidden = (messageId & 0x400) != 0, .id = messageId & 0x3FF, .name = name};

    ObdiiPidInfo pid{.id = messageId & 0xFFFFFF, .name = name.substr(0, tagPlace)};
    std::istringstream options(name.substr(tagPlace + tag.size()));
    // "M22_L2_H" is split into "M22", "L2" and "H". Options with other first letters are ignored,
    // and the last of several equal letters wins.
    for (std::string option; std::getline(options, option, '_');) {
        if (option.starts_with('M')) pid.mode = numberOfOption(option, 16);
        if (option.starts_with('L')) pid.length = numberOfOption(option, 10);
        if (option.starts_with('H')) pid.hidden = true;
    }
    return pid;
}

quor::String formatPid(uint32_t id) {
    // Pads to whole bytes: 0xC becomes "0C", and 0x10C becomes "010C".
    const int digits = id <= 0xFF ? 2 : id <= 0xFFFF ? 4 : id <= 0x7FFFFFFF ? 8 : 16;
    return quor::formatInteger(id, digits, 16, '0').Upper();
}

std::unique_ptr<ImportDbcModel> loadBuiltInObdiiDefinitions() {
    auto model = std::make_unique<ImportDbcModel>();
    try {
        model->loadText(quor::loadResource("obdii/OBDII_PIDs.obdiidefs").value_or(""), "OBDII");
    } catch (const quor::Exception&) {
        throw quor::Exception(quor::translate("OBDII definitions file not found. Please reinstall %0")
                                  .arg(quor::product::title));
    }
    return model;
}
