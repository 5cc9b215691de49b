#pragma once

#include <array>
#include <cstdint>
#include <set>

#include "framework/base/string.h"
#include "setup/store/ids.h"

namespace quorcom {

/// The names of the objects for which a calibration is meant, if it isn't meant for all.
class CalibrationAspect {
  public:
    using Names = std::set<quor::String>;

    Names options, tables, maps;

    /// Each list with the type of its items in a file.
    static constexpr std::array<std::pair<uint16_t, Names CalibrationAspect::*>, 3> storedLists{
        {{TID_OPTION, &CalibrationAspect::options},
         {TID_TABLE, &CalibrationAspect::tables},
         {TID_MAP, &CalibrationAspect::maps}}};
};

} // namespace quorcom
