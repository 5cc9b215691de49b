#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace quorcom {

/// The formats of definition files, from the oldest to the newest. There is no V3.14.
enum class QinVersion : int32_t {
    VelmoraStore = -2, ///< a Velmora store, which can't be read as a definition
    Unknown = -1,
    V2_00 = 0,
    V3_00,
    V3_01,
    V3_02,
    V3_03,
    V3_04,
    V3_05,
    V3_06,
    V3_07,
    V3_08,
    V3_09,
    V3_10,
    V3_11,
    V3_12,
    V3_13,
    V3_15 = 16,
    V3_16,
    V3_17,
    V3_18,
    V3_19,
    V3_20,
    V3_21,
    V3_22,
    V3_23,
    V3_24,
    V3_25,
    V3_26,
    V3_27,
    V3_28,
    V3_29,
    V3_30,
    V3_31,
    V3_32,
    V3_33,
    V3_34,
    V3_35,
    V4_00 = 0x10000, ///< isn't recognised in files
    Newest = V3_35,
};

/// Returns the text with which files of this version begin, such as "QUOR INI File V3.35".
std::optional<std::string> qinVersionName(QinVersion version);
/// Returns the version that follows this one, or Unknown after the newest.
QinVersion nextQinVersion(QinVersion version);
QinVersion qinVersionFromHeader(std::string_view header);

} // namespace quorcom
