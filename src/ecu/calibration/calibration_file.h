#pragma once

#include <span>

#include "framework/base/guarded_object.h"
#include "framework/base/string_list.h"

namespace quorcom {

class Calibration;
class Qin;

/// Opens a calibration file from memory, and makes it the current calibration of the definition. Data that
/// doesn't fit the definition is reported in `messages`. Throws an exception from `calibration_errors.h` if
/// the file is no calibration, is for another ECU, or is from another maker.
quor::RefCountedGuardedPtr<Calibration> openCalibration(std::span<const char> file,
                                                        const quor::RefCountedGuardedPtr<Qin>& definition,
                                                        quor::StringList& messages);

} // namespace quorcom
