#pragma once

#include "framework/models/alignment.h"

class wxWindow;

namespace quor {

class Model;
class ModelIndex;

/// How a cell places its text.
struct ModelEditorStyle {
    Alignment horizontal = Alignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;
};

/// The view in which a cell is edited in place.
class ModelEditorHost {
  public:
    virtual ~ModelEditorHost() = default;
    /// Closes the open editor, if there is one. If `commit` is true, takes over its value first.
    virtual void endEdit(bool commit) = 0;
    /// Called when the editor shows the cell's present value. If the cell gets another value later, the view
    /// closes or renews the editor.
    virtual void noteShownValue() {}
};

/// Makes the windows in which the cells of a model are edited in place.
class ModelEditorFactory {
  public:
    virtual ~ModelEditorFactory() = default;

    /// True if the functions below get the root model and its index, and not the model that the view shows.
    virtual bool usesSourceIndexes() const { return true; }
    /// Creates the editor of a cell, or returns null if the cell can't be edited.
    virtual wxWindow* createEditor(wxWindow* parent, Model* model, const ModelIndex& index,
                                   const ModelEditorStyle& style, ModelEditorHost* host) = 0;
    /// Called when the edit ends. Writes the value that the editor still holds, if necessary. Returns true if
    /// the view has to keep the editor for another edit instead of destroying it.
    virtual bool finishEditor(wxWindow* /*editor*/, Model* /*model*/, const ModelIndex& /*index*/,
                              const ModelEditorStyle& /*style*/, ModelEditorHost* /*host*/) {
        return false;
    }
};

} // namespace quor
