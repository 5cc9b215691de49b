#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/base/enum_traits.h"
#include "framework/base/translate.h"
#include "framework/models/variant.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A row of cells in one line, each of which the user switches on and off: with the mouse, also several in
/// one drag, or with the arrow keys and Space. With single selection the cells are like radio buttons.
class ItemSelectorStrip : public Panel {
  public:
    struct Item {
        quor::String text;
        quor::String toolTip;
        quor::Variant value; ///< what the cell stands for
        bool selected = false;
    };

    explicit ItemSelectorStrip(wxWindow* parent);

    /// By the user or the program, once for each change.
    const quor::Signal<> selectionChanged;

    void addItem(Item item);
    const std::vector<Item>& items() const { return cells; }
    std::vector<Item> selectedItems() const;
    /// -1 when no item is selected.
    int firstSelectedIndex() const;

    /// From now on there is one selected item at most. The first one stays selected.
    void setSingleSelection();
    /// With single selection, a selected item stays so until another one is selected.
    void setSelected(int index, bool selected);
    /// Tells whether the item is selected now.
    bool toggle(int index);
    /// With -1 none is selected.
    void selectOnly(int index);
    /// Selects the items with these values and no others.
    void selectValues(const std::vector<quor::Variant>& values);
    /// The items with this value join the selection. With single selection the first takes its place.
    void selectValue(const quor::Variant& value);
    void clearSelection() { selectOnly(-1); }

  private:
    /// Asks for every item whether it is selected from now on.
    void selectWhere(const std::function<bool(int index)>& isSelected);
    void measure();

    bool isValid(int index) const { return index >= 0 && index < static_cast<int>(cells.size()); }
    /// -1 beside the cells.
    int cellAt(int x) const;
    void setHovered(int index);

    void onPress(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void dragTo(int index);
    void endDrag();
    void onKeyDown(wxKeyEvent& event);
    /// False at the end of the row.
    bool moveCurrent(int step);
    void paint(wxDC& dc) const;
    void paintCell(wxDC& dc, int index) const;

    std::vector<Item> cells;
    int current = -1; // for the keyboard
    int hovered = -1;
    int cellWidth = 1;
    bool singleSelection = false;
    bool dragging = false;
    bool dragState = false; // what the cells get that the drag meets
};

/// A choice of a few values of an enumeration, each with its name. At first none is chosen.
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

    /// By the user or the program.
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
