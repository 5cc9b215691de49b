#pragma once

#include <string>

/// How users read the expression of a firmware gate: ">=01?33" as "01x33+".
std::string readableVersions(std::string expression);
