/*
 * Builds the keys once, on the first call, with each default passed to the settings as the
 * fallback; later calls return the same object, so changed settings take effect only after a
 * restart.
 */
#include "logdata/stf/log_keys.h"

#include "framework/models/settings.h"

namespace qtr::stf {

const LogKeys& LogKeys::ofProgram() {
    static const LogKeys keys = [] {
        LogKeys found;
        const auto read = [](const char* name, std::string& key) {
            const quor::String text =
                quor::appSettings().getValue(name, quor::Variant(quor::String(key))).toString();
            key = text.toUtf8();
        };
        read("logs/pass_phrase", found.passPhrase);
        read("logs/calibration_key", found.calibrationKey);
        read("logs/klx_product", found.klxProduct);
        return found;
    }();
    return keys;
}

} // namespace qtr::stf
