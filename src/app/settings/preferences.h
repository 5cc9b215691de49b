#pragma once

#include "framework/models/settings.h"

namespace quor {
class PropertyModel;
}

/// Adds what users can choose for the whole program, in the order in which they read it. The settings must
/// outlive the properties.
void defineUserPreferences(quor::ISettings& settings, quor::PropertyModel& model);
