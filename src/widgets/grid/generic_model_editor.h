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

/// A list with buttons that change it. The caller puts the sizer from `create` into his own window. Derived
/// classes may override what the buttons do.
class GenericModelEditor : public quor::GuardedObject {
  public:
    /// Options for `create`.
    enum Option {
        AddButton = 0x1,
        RemoveButton = 0x2, ///< also enables the Delete key
        UpButton = 0x4,
        DownButton = 0x8,
        Custom1Button = 0x10,
        Header = 0x20,                 ///< shows the model's titles
        Sortable = 0x40,               ///< sorts by clicks on the header, or else by the first column
        RemoveErasesSelection = 0x100, ///< the Remove button erases the selected rows
        AddInsertsRow = 0x200,         ///< the Add button inserts a row
        PlainGrid = 0x400,             ///< each column has its own width
        EditOnTyping = 0x800,          ///< typing edits the cell, and doesn't search
        ButtonsBelow = 0x1000,         ///< places the buttons below the list, and not beside it
        StretchLastColumn = 0x2000,    ///< like `PlainGrid`, but the last column takes the free room
        ButtonsAbove = 0x8000,
        ButtonTexts = 0x10000, ///< shows texts beside the icons
        Custom2Button = 0x20000
    };
    using Options = quor::Flags<Option>;
    friend constexpr Options operator|(Option left, Option right) { return Options(left) | right; }
    enum class Action { Add, Remove, Up, Down, Custom1, Custom2 };

    GenericModelEditor();
    ~GenericModelEditor() override;

    /// Call before `create`. With an empty icon, the button shows its text.
    void setIcon(Action action, const Icon& icon) { icons[int(action)] = icon; }

    wxBoxSizer* create(wxWindow* parent, Options options);
    void setModel(quor::Model* model);
    void setEditorFactory(quor::ModelEditorFactory* factory);
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    // Valid after `create`. Null for parts that the options don't include.
    AbstractModelGrid& grid() const { return *list; }
    HeaderView* header() const { return titles; }
    quor::ModelProxySort* sortProxy() const { return sorted.get(); }
    Button* button(Action action) const { return buttons[int(action)]; }
    /// The sizer with the buttons. It adds gaps between its items by itself.
    BoxSizer* buttonBar() const { return bar; }

    const quor::ModelSelection& selection() const;
    void endEdit();

    /// Enables or disables all buttons. A button is enabled only if `setButtonEnabled` allows it, too.
    void setEnabled(bool on);
    void setButtonEnabled(Action action, bool on);
    void updateButtons();

    /// Returns a setting that stores the columns' widths and the sorting.
    std::shared_ptr<quor::SettingsProperty> stateSetting(quor::String key);
    /// Call these before and after the columns change, so that the remaining columns keep their widths.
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
