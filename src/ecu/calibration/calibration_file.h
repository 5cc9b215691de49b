#pragma once

#include <span>

#include "framework/base/guarded_object.h"
#include "framework/base/string_list.h"

namespace quorcom {

class Calibration;
class Qin;

/// Opens a calibration file that lies in memory, as in a log, and binds the definition to it. What doesn't
/// fit the definition is added to the messages. Throws a BadCalibration for what is no calibration, an
/// IncorrectCalibration for that of another ECU, and a CalibrationException for that of another maker; the
/// definition stays as it was then.
quor::RefCountedGuardedPtr<Calibration> openCalibration(std::span<const char> file,
                                                        const quor::RefCountedGuardedPtr<Qin>& definition,
                                                        quor::StringList& messages);

} // namespace quorcom
