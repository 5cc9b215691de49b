#pragma once

#include <functional>

#include "framework/models/model_editor_factory.h"
#include "framework/models/model_index.h"
#include "widgets/properties/property.h"

// For tables in whose cells properties are edited. What is entered into one of several selected cells counts
// for all of them, as it does in a form.

namespace quor {

/// Null for a row in which the column has no value.
using CellProperty = std::function<RCPtr<Property>(int row)>;

/// The property of all selected cells in the edited one's column, or that of the edited one alone. Null where
/// none of them has one.
RCPtr<Property> propertyOfSelectedCells(const ModelIndex& edited, ModelEditorHost* host,
                                        const CellProperty& propertyOf);
/// The editor of a property, which it holds, in a cell. Enter and choices end the edit. Null without one.
wxWindow* createCellEditor(const RCPtr<Property>& property, Model* model, wxWindow* parent);

} // namespace quor
