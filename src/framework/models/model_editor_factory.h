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
    /// Called when the editor shows the cell's present value: after it was created, and after it has written
    /// a value. If the cell gets another value later, the view closes or renews the editor.
    virtual void noteShownValue() {}
};

/// Makes the windows in which the cells of a model are edited in place.
class ModelEditorFactory {
  public:
    virtual ~ModelEditorFactory() = default;

    /// True if the view calls the functions below with the root model and its index of the cell. False if it
    /// passes the model that it shows.
    virtual bool usesSourceIndexes() const { return true; }
    /// Creates the editor of a cell, or returns null if the cell can't be edited.
    virtual wxWindow* createEditor(wxWindow* parent, Model* model, const ModelIndex& index,
                                   const ModelEditorStyle& style, ModelEditorHost* host) = 0;
    /// Called when the edit ends. Writes the value that the editor still holds, if necessary. If it returns
    /// true, the view only hides the editor, so that it can be used again. Otherwise the view destroys the
    /// editor after the current event.
    virtual bool finishEditor(wxWindow* /*editor*/, Model* /*model*/, const ModelIndex& /*index*/,
                              const ModelEditorStyle& /*style*/, ModelEditorHost* /*host*/) {
        return false;
    }
};

} // namespace quor
