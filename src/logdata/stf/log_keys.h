#pragma once

#include <string>

namespace qtr::stf {

/// The keys of enciphered logs, and of calibrations in logs. All programs that exchange such files must have
/// the same keys.
struct LogKeys {
    std::string passPhrase = "FBFE01BAF4D898F424037000AF25CC57C8702C6A";
    std::string calibrationKey = "{13EA0FAB-1379-4BE8-9912-50F94617DD45}"; ///< must have 38 characters
    /// The identifier of the product in logs of the KLX edition.
    std::string klxProduct = "6f0c2b7e4d9a4e61b35d81c7f2a90e34";

    /// Returns the keys in the program's settings "logs/pass_phrase", "logs/calibration_key" and
    /// "logs/klx_product", or else the defaults above. The first call reads the settings, and must be made on
    /// the UI thread.
    static const LogKeys& ofProgram();
};

} // namespace qtr::stf
