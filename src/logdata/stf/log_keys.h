#pragma once

#include <string>

namespace qtr::stf {

/// What enciphered logs, and the calibrations in logs, are read and written with. All programs that exchange
/// such files have the same.
struct LogKeys {
    std::string passPhrase = "FBFE01BAF4D898F424037000AF25CC57C8702C6A";
    std::string calibrationKey = "{13EA0FAB-1379-4BE8-9912-50F94617DD45}"; ///< of 38 characters
    std::string klxProduct = "6f0c2b7e4d9a4e61b35d81c7f2a90e34"; ///< by which the KLX edition marks its logs

    /// Those of the program's settings "logs/pass_phrase", "logs/calibration_key" and "logs/klx_product", or
    /// else the ones above. They are read once, with the first log, on the UI thread.
    static const LogKeys& ofProgram();
};

} // namespace qtr::stf
