#pragma once

#include "framework/base/guarded_object.h"
#include "framework/models/model_editor_factory.h"
#include "framework/models/model_selection.h"
#include "widgets/grid/cell_renderer.h"

class wxBoxSizer;
class wxWindow;

namespace quor {
class Model;
}

namespace qwx {

class AbstractModelGrid;
class Button;

/// A list with the buttons that change it. It makes the windows and a layout that holds them, which the
/// caller puts into a window of its own; heirs replace what the buttons do.
class GenericModelEditor : public quor::GuardedObject {
  public:
    /// What `create` makes. The bits can be combined.
    enum Options {
        AddButton = 0x1,
        RemoveButton = 0x2,
        RemoveErasesSelection = 0x100,
        AddInsertsRow = 0x200,
        PlainGrid = 0x400,         ///< the columns have widths of their own
        StretchLastColumn = 0x2000 ///< the same, and the last one takes the free room
    };

    wxBoxSizer* create(wxWindow* parent, int options);
    void setModel(quor::Model* model);
    void setEditorFactory(quor::ModelEditorFactory* factory);
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);
    /// Exists after `create`, like the others.
    AbstractModelGrid& grid() const { return *list; }
    const quor::ModelSelection& selection() const;
    void endEdit();

    virtual void add();
    virtual void remove();

  private:
    AbstractModelGrid* list = nullptr;
    int options = 0;
};

} // namespace qwx
