#pragma once

#include "framework/base/string.h"

/// The versions of the program and of the libraries that it was built with, a line each.
quor::String versionText();
