#pragma once

#include "framework/base/exception.h"

namespace qtr {

/// A maths program can't be made or run.
class MathVMException : public quor::Exception {
    using quor::Exception::Exception;
};

} // namespace qtr
