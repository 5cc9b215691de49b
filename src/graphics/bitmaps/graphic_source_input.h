#pragma once

#include <cstdint>

#include <wx/gdicmn.h>

#include "graphics/bitmaps/graphic_source.h"
#include "setup/model/setup_item.h"

/// A graphic selector: a channel whose value picks one of a list of entries. If no entry has the value, the
/// first one is shown. Values are compared without their fractions.
///
/// The entries are children of the channel's sensor, but their graphics are references of the channel. Each
/// edit is one undo step. Edits never affect other channels that use the same sensor.
class GraphicSourceInput final : public GraphicSource {
  public:
    static constexpr int fewestEntries = 2;
    static constexpr int mostEntries = 255; ///< only the editors enforce this limit

    explicit GraphicSourceInput(quor::RCPtr<SetupItem> channel) : channelItem(std::move(channel)) {}

    quor::String name() const override;
    quor::RCPtr<SetupItem> item() const override { return channelItem; }
    void assignTo(SetupItem& gauge) const override;
    quor::GuardedPtr<Graphic> graphicForValue(double value) const override;
    int count() const override;
    quor::GuardedPtr<Graphic> graphicAt(int index) const override;
    double valueAt(int index) const override;
    bool isInput() const override { return true; }

    /// Returns the channel's sensor; null if the channel is no selector.
    quor::RCPtr<SetupItem> selectorItem() const;
    /// Returns the channel's sensor for editing. If other channels use it too, the channel first gets a copy.
    quor::RCPtr<SetupItem> unsharedSelectorItem();
    /// Returns null if there is no such entry.
    quor::RCPtr<SetupItem> entryItem(int index) const;

    /// Returns the alternate graphic, which an entry shows while it blinks.
    quor::GuardedPtr<Graphic> altGraphicAt(int index) const;
    /// Returns the first entry with this value, or -1.
    int indexOfValue(double value) const;
    /// Returns the lowest positive whole number that isn't the value of an entry.
    double nextFreeValue() const;
    /// Returns the size of the first graphic; 0 by 0 if no entry has one.
    wxSize firstGraphicSize() const;
    /// True if this entry has a graphic and no other entry has one.
    bool isOnlyGraphic(int index) const;

    /// Sets a graphic, or removes it if the pointer is empty.
    void setGraphic(int index, const quor::GuardedPtr<Graphic>& graphic);
    void setAltGraphic(int index, const quor::GuardedPtr<Graphic>& graphic);

    // New entries have an unused value and no graphic. Edits that would leave fewer than `fewestEntries` are
    // refused.

    bool insertEntry(int index);
    bool deleteEntry(int index);
    void appendEntry() { insertEntry(count()); }
    void removeLastEntry() { deleteEntry(count() - 1); }
    void setCount(int newCount);

    /// The entry that is shown while the display tests itself, and for how many seconds.
    int selfTestIconIndex() const;
    void setSelfTestIconIndex(int index);
    double selfTestDelay() const;
    void setSelfTestDelay(double seconds);

    static uint16_t graphicReferenceNumber(int index);
    static uint16_t altGraphicReferenceNumber(int index);

  private:
    void setGraphicReference(uint16_t number, const quor::GuardedPtr<Graphic>& graphic);
    /// Moves both graphics of an entry to another entry.
    void moveGraphics(int from, int to);
    template <class Number>
    void setSelfTestValue(uint16_t vid, Number value);

    const quor::RCPtr<SetupItem> channelItem;
    // The last result of `graphicForValue`. It is valid until the setup changes.
    mutable quor::GuardedPtr<Graphic> cachedGraphic;
    mutable double cachedValue = 0;
    mutable uint64_t cachedChangeCount = 0;
};
