/*
 * Turns versions into the text that begins a file and back. Both directions share one list of
 * names, because recognition walks the versions from V2.00 upwards and compares each name.
 */
#include "ecu/archive/qin_version.h"

namespace quorcom {

std::optional<std::string> qinVersionName(QinVersion version) {
    using enum QinVersion;
    const std::string prefix = "QUOR INI File V";
    if (version == V2_00) return prefix + "2.00";
    if (version == V4_00) return prefix + "4.00";
    // The value 15, between V3.13 and V3.15, has no name. V3.05 has the value 6, so its minor
    // number is 6 - 1 = 5.
    if (version < V3_00 || version > Newest || (version > V3_13 && version < V3_15)) return std::nullopt;
    const int minor = int(version) - int(V3_00);
    return prefix + (minor < 10 ? "3.0" : "3.") + std::to_string(minor);
}

QinVersion nextQinVersion(QinVersion version) {
    using enum QinVersion;
    if (version < V2_00 || version == Newest) return Unknown;
    return version == V3_13 ? V3_15 : QinVersion(uint32_t(version) + 1);
}

QinVersion qinVersionFromHeader(std::string_view header) {
    if (header.starts_with("VELMORA")) return QinVersion::VelmoraStore;
    QinVersion version = QinVersion::V2_00;
    // Unknown is tested first, as it has no name to dereference.
    while (version != QinVersion::Unknown && !header.starts_with(*qinVersionName(version)))
        version = nextQinVersion(version);
    return version;
}

} // namespace quorcom
