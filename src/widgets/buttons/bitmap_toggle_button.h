#pragma once

#include <vector>

#include "widgets/buttons/bitmap_button.h"

namespace qwx {

/// A button that shows one of several items. Each click shows the next one.
class BitmapToggleButton final : public BitmapButton {
  public:
    explicit BitmapToggleButton(wxWindow* parent);

    /// Emitted after a click, with the key of the item that is shown now.
    const quor::Signal<int> keyChanged;

    /// Adds an item. Without a hover icon, the normal icon gets a frame while it is hovered.
    void addItem(int key, const Icon& icon, const Icon& hoverIcon = {}, const Icon& pressedIcon = {});
    /// Adds the items 0 (off) and 1 (on), made from one of the program's icons.
    void setToggleIcons(const quor::String& iconName);

    /// Shows the item with this key. Does nothing if there is none.
    void selectByKey(int key);
    /// Returns the key of the shown item; -1 without items.
    int currentKey() const;
    /// Shows the next item and emits `keyChanged`, as a click does.
    void next();

  private:
    struct Item {
        int key;
        Icon icon;
        Icon hoverIcon;
        Icon pressedIcon;
    };

    void activate() override;
    void show(std::size_t index);

    std::vector<Item> items;
    std::size_t current = 0;
};

} // namespace qwx
