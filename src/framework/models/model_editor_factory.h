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
    /// Closes the open editor, if there is one, and takes its value first if `commit` says so.
    virtual void endEdit(bool commit) = 0;
    /// The open editor shows what its cell holds now: it begins with that, or has just written it. When the
    /// cell comes to hold something else, the view makes a new editor.
    virtual void noteShownValue() {}
};

/// Makes the windows in which the cells of a model are edited in place.
class ModelEditorFactory {
  public:
    virtual ~ModelEditorFactory() = default;

    /// Whether the view passes the root model and its index of the cell, rather than the model that it shows.
    virtual bool usesSourceIndexes() const { return true; }
    /// Null when the cell can't be edited. The model may be a proxy of the edited one, or one that it shows.
    virtual wxWindow* createEditor(wxWindow* parent, Model* model, const ModelIndex& index,
                                   const ModelEditorStyle& style, ModelEditorHost* host) = 0;
    /// The edit has ended: what the editor still holds is written now, if it is to be. True keeps the editor
    /// for later use, so that the view only hides it; otherwise the view destroys it after the current event.
    virtual bool finishEditor(wxWindow* /*editor*/, Model* /*model*/, const ModelIndex& /*index*/,
                              const ModelEditorStyle& /*style*/, ModelEditorHost* /*host*/) {
        return false;
    }
};

} // namespace quor
