#pragma once

#include <string>

/// Converts the expression of a firmware gate for users: ">=01?33" becomes "01x33+".
std::string readableVersions(std::string expression);
