#pragma once

#include "framework/models/settings.h"

namespace quor {
class PropertyModel;
}

/// Adds the preferences of the whole program, in the order in which users read them. The settings must
/// outlive the properties.
void defineUserPreferences(quor::ISettings& settings, quor::PropertyModel& model);
