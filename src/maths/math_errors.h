#pragma once

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace qtr {

/// A maths program can't be created or run.
class MathVMException : public quor::Exception {
    using quor::Exception::Exception;
};

/// A function was called with a kind of argument that it can't take.
class MathVMInvalidArgument : public MathVMException {
  public:
    explicit MathVMInvalidArgument(const quor::String& function)
        : MathVMException(quor::translate("Invalid argument passed to %0").arg(function)) {}
};

/// A script can't be compiled yet, because its log hasn't provided the names that scripts can use.
class MathVMWaitingForContextException : public quor::Exception {
  public:
    MathVMWaitingForContextException() : Exception(quor::translate("Waiting for maths context...")) {}
};

} // namespace qtr
