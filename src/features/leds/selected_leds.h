#pragma once

#include <functional>

#include "framework/models/model_editor_factory.h"
#include "framework/models/model_index.h"
#include "widgets/properties/property.h"

// In the tables of LEDs, what is entered into one of several selected cells counts for all of them, as it
// does in the form beside the table.

using LedProperty = std::function<quor::RCPtr<quor::Property>(int row)>;

/// The property of all selected cells in the edited one's column, or that of the edited one alone.
quor::RCPtr<quor::Property> propertyOfSelectedLeds(const quor::ModelIndex& edited,
                                                   quor::ModelEditorHost* host,
                                                   const LedProperty& propertyOf);
