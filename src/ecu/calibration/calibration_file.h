#pragma once

#include <span>

#include "framework/base/guarded_object.h"
#include "framework/base/string_list.h"

namespace quorcom {

class Calibration;
class Qin;

/// Opens a calibration file from memory, such as one in a log. It becomes the current calibration of the
/// definition. Data that doesn't fit the definition is reported in `messages`. Throws a BadCalibration if the
/// file is no calibration, an IncorrectCalibration if it is for another ECU, and a CalibrationException if it
/// is from another maker. After an exception, the definition keeps its former calibration.
quor::RefCountedGuardedPtr<Calibration> openCalibration(std::span<const char> file,
                                                        const quor::RefCountedGuardedPtr<Qin>& definition,
                                                        quor::StringList& messages);

} // namespace quorcom
