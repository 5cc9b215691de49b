#pragma once

#include "framework/base/exception.h"

/// Thrown if a file can't be read, or doesn't hold a setup.
class InvalidSetupFileException : public quor::Exception {
    using Exception::Exception;
};

/// Thrown if neither a setup nor the name of its file tells the type of display.
class UnknownSetupFileTypeException : public quor::Exception {
    using Exception::Exception;
};

/// Thrown by `Setup::openPreview` if a setup has a later format than this program can read.
class IncompatibleSetupFileException : public quor::Exception {
    using Exception::Exception;
};
