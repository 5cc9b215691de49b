#pragma once

#include <vector>

#include "widgets/buttons/bitmap_button.h"

namespace qwx {

/// A button that shows one of several items, and the next one after each click.
class BitmapToggleButton final : public BitmapButton {
  public:
    explicit BitmapToggleButton(wxWindow* parent);

    /// The user has clicked: tells the key of the item that is shown now.
    const quor::Signal<int> keyChanged;

    /// Without a hover icon, the normal one gets a frame under the pointer.
    void addItem(int key, const Icon& icon, const Icon& hoverIcon = {}, const Icon& pressedIcon = {});
    /// Adds the items 0 and 1, off and on, from one of the program's icons.
    void setToggleIcons(const quor::String& iconName);

    /// Does nothing when no item has the key.
    void selectByKey(int key);
    /// -1 without items.
    int currentKey() const;
    /// Does what a click does first.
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
