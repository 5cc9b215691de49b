#pragma once

#include "framework/base/exception.h"

/// A file can't be read, or holds no setup.
class InvalidSetupFileException : public quor::Exception {
    using Exception::Exception;
};

/// Neither a setup nor the name of its file tells for what type of display it is.
class UnknownSetupFileTypeException : public quor::Exception {
    using Exception::Exception;
};

/// A later version of the program has saved a setup in a way that this one can't even show.
class IncompatibleSetupFileException : public quor::Exception {
    using Exception::Exception;
};
