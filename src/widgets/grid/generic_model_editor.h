#pragma once

#include <array>
#include <memory>

#include "framework/base/flags.h"
#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "framework/models/model_editor_factory.h"
#include "framework/models/model_proxy_sort.h"
#include "framework/models/model_selection.h"
#include "framework/models/tagged_grid_column_widths.h"
#include "widgets/graphics/icon.h"
#include "widgets/grid/cell_renderer.h"

class wxBoxSizer;
class wxWindow;

namespace quor {
class SettingsProperty;
}

namespace qwx {

class AbstractModelGrid;
class BoxSizer;
class Button;
class HeaderView;

/// A list with the buttons that change it. It makes the windows and a layout that holds them, which the
/// caller puts into a window of its own; heirs replace what the buttons do.
class GenericModelEditor : public quor::GuardedObject {
  public:
    /// What `create` makes.
    enum Option {
        AddButton = 0x1,
        RemoveButton = 0x2, ///< the Delete key comes with it
        UpButton = 0x4,
        DownButton = 0x8,
        Custom1Button = 0x10,
        Header = 0x20,                 ///< with the titles of the model
        Sortable = 0x40,               ///< by clicks on the header; without one, by the first column
        RemoveErasesSelection = 0x100, ///< otherwise an heir or a slot removes
        AddInsertsRow = 0x200,         ///< the same for adding
        PlainGrid = 0x400,             ///< the columns have widths of their own
        EditOnTyping = 0x800,          ///< typing edits the cell, and finds nothing
        ButtonsBelow = 0x1000,         ///< rather than beside the list
        StretchLastColumn = 0x2000,    ///< as PlainGrid, and the last column takes the free room
        ButtonsAbove = 0x8000,
        ButtonTexts = 0x10000, ///< beside the icons
        Custom2Button = 0x20000
    };
    using Options = quor::Flags<Option>;
    friend constexpr Options operator|(Option left, Option right) { return Options(left) | right; }
    enum class Action { Add, Remove, Up, Down, Custom1, Custom2 };

    GenericModelEditor();
    ~GenericModelEditor() override;

    /// Set it before `create`. Without an icon, the button shows its text.
    void setIcon(Action action, const Icon& icon) { icons[int(action)] = icon; }

    wxBoxSizer* create(wxWindow* parent, Options options);
    void setModel(quor::Model* model);
    void setEditorFactory(quor::ModelEditorFactory* factory);
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    // These exist after `create`. What the options don't ask for is null.
    AbstractModelGrid& grid() const { return *list; }
    HeaderView* header() const { return titles; }
    quor::ModelProxySort* sortProxy() const { return sorted.get(); }
    Button* button(Action action) const { return buttons[int(action)]; }
    /// Whoever adds windows to it adds nothing between them.
    BoxSizer* buttonBar() const { return bar; }

    const quor::ModelSelection& selection() const;
    void endEdit();

    /// Whether any button can be pressed, and whether a single one can. Rows of a sorted list never move.
    void setEnabled(bool on);
    void setButtonEnabled(Action action, bool on);
    void updateButtons();

    /// Remembers the columns' widths and the sorting.
    std::shared_ptr<quor::SettingsProperty> stateSetting(quor::String key);
    /// Around a change of the columns: those that come back have the widths that they had.
    void storeColumnWidths();
    void applyColumnWidths();

    virtual void add();
    virtual void remove();
    virtual void moveUp() { moveRows(-1); }
    virtual void moveDown() { moveRows(1); }

  private:
    static constexpr int actionCount = 6;

    void createGrid(wxWindow* parent);
    void createButtons(wxWindow* parent);
    wxBoxSizer* layOut();
    void moveRows(int direction);
    void serializeState(quor::Archive& archive);
    void serializeSorting(quor::Archive& archive);

    Options options;
    std::array<Icon, actionCount> icons;
    std::unique_ptr<quor::ModelProxySort> sorted;
    AbstractModelGrid* list = nullptr;
    HeaderView* titles = nullptr;
    BoxSizer* bar = nullptr;
    std::array<Button*, actionCount> buttons{};
    bool isEnabled = true;
    std::array<bool, actionCount> isButtonEnabled;
    quor::TaggedGridColumnWidths columnWidths;
};

} // namespace qwx
