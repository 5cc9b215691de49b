#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/base/enum_traits.h"
#include "framework/base/translate.h"
#include "framework/models/variant.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A row of cells that the user switches on and off. With single selection, the cells work like radio
/// buttons.
class ItemSelectorStrip : public Panel {
  public:
    struct Item {
        quor::String text;
        quor::String toolTip;
        quor::Variant value; ///< the value for which the cell stands
        bool selected = false;
    };

    explicit ItemSelectorStrip(wxWindow* parent);

    /// Emitted once for each change, by the user or the program.
    const quor::Signal<> selectionChanged;

    void addItem(Item item);
    const std::vector<Item>& items() const { return cells; }
    std::vector<Item> selectedItems() const;
    /// Returns -1 if no item is selected.
    int firstSelectedIndex() const;

    /// Allows only one selected item. If several are selected, the first one stays.
    void setSingleSelection();
    /// Selects or deselects an item. With single selection, an item can't be deselected.
    void setSelected(int index, bool selected);
    /// Returns true if the item is selected now.
    bool toggle(int index);
    /// Selects one item and no others. -1 selects none.
    void selectOnly(int index);
    /// Selects the items with these values, and no others.
    void selectValues(const std::vector<quor::Variant>& values);
    /// Also selects the items with this value. With single selection, selects only the first of them.
    void selectValue(const quor::Variant& value);
    void clearSelection() { selectOnly(-1); }

  private:
    /// Selects the items for which `isSelected` returns true, and no others.
    void selectWhere(const std::function<bool(int index)>& isSelected);
    void measure();

    bool isValid(int index) const { return index >= 0 && index < static_cast<int>(cells.size()); }
    /// Returns -1 if there is no cell.
    int cellAt(int x) const;
    void setHovered(int index);

    void onPress(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void dragTo(int index);
    void endDrag();
    void onKeyDown(wxKeyEvent& event);
    /// Returns false at the end of the row.
    bool moveCurrent(int step);
    void paint(wxDC& dc) const;
    void paintCell(wxDC& dc, int index) const;

    std::vector<Item> cells;
    int current = -1; // the cell that the keyboard switches
    int hovered = -1;
    int cellWidth = 1;
    bool singleSelection = false;
    bool dragging = false;
    bool dragState = false; // the state that a drag gives to the cells
};

/// Lets the user choose one of a few values of an enumeration by name. At first none is chosen.
template <class Enum>
class EnumToggleButtonStrip : public ItemSelectorStrip {
  public:
    EnumToggleButtonStrip(wxWindow* parent, const std::vector<Enum>& values) : ItemSelectorStrip(parent) {
        for (const Enum value : values) {
            const quor::String name = quor::EnumTraits<Enum>::instance().toString(value);
            addItem({.text = quor::translate(name), .toolTip = {}, .value = variantOf(value)});
        }
        setSingleSelection();
        selectionChanged.connect(this, [this] {
            if (const auto chosen = value()) valueChanged.emit(*chosen);
        });
    }

    /// Emitted when a value is chosen, by the user or the program.
    const quor::Signal<Enum> valueChanged;

    std::optional<Enum> value() const {
        const int index = firstSelectedIndex();
        return index < 0 ? std::nullopt : std::optional(static_cast<Enum>(items()[index].value.toInt()));
    }
    void selectValue(Enum value) { selectValues({variantOf(value)}); }

  private:
    static quor::Variant variantOf(Enum value) { return static_cast<int>(value); }
};

} // namespace qwx
