#pragma once

#include <cstdint>

#include <wx/gdicmn.h>

#include "graphics/bitmaps/graphic_source.h"
#include "setup/model/setup_item.h"

/// A graphic selector: a channel whose value picks one of a list of entries. The first entry is also shown
/// when no value fits. Values are compared without their fractions.
///
/// The entries are children of the channel's sensor (BitmapStateProperties), their graphics are references of
/// the channel. What is missing reads as nothing. Each edit is one undo step, and first gives the channel a
/// sensor of its own.
class GraphicSourceInput final : public GraphicSource {
  public:
    static constexpr int fewestEntries = 2;
    static constexpr int mostEntries = 255; ///< editors see to this

    explicit GraphicSourceInput(quor::RCPtr<SetupItem> channel) : channelItem(std::move(channel)) {}

    quor::String name() const override;
    quor::RCPtr<SetupItem> item() const override { return channelItem; }
    void assignTo(SetupItem& gauge) const override;
    quor::GuardedPtr<Graphic> graphicForValue(double value) const override;
    int count() const override;
    quor::GuardedPtr<Graphic> graphicAt(int index) const override;
    double valueAt(int index) const override;
    bool isInput() const override { return true; }

    /// The sensor; null without one.
    quor::RCPtr<SetupItem> selectorItem() const;
    /// The same for who edits entries: a copy, if other channels used the sensor too.
    quor::RCPtr<SetupItem> unsharedSelectorItem();
    /// Null past the end.
    quor::RCPtr<SetupItem> entryItem(int index) const;

    /// What an entry shows while it blinks.
    quor::GuardedPtr<Graphic> altGraphicAt(int index) const;
    /// The first entry with this value; -1 when there is none.
    int indexOfValue(double value) const;
    /// The lowest whole number from 1 on that no entry has.
    double nextFreeValue() const;
    /// 0 by 0 when no entry has a graphic.
    wxSize firstGraphicSize() const;
    /// Whether this entry has a graphic, and no other one has.
    bool isOnlyGraphic(int index) const;

    /// An empty pointer takes the graphic away.
    void setGraphic(int index, const quor::GuardedPtr<Graphic>& graphic);
    void setAltGraphic(int index, const quor::GuardedPtr<Graphic>& graphic);

    // New entries have a free value and no graphic. The graphics of others move with them. What would leave
    // too few entries is refused.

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
    /// Gives an entry both graphics of another one, which has none afterwards.
    void moveGraphics(int from, int to);
    template <class Number>
    void setSelfTestValue(uint16_t vid, Number value);

    const quor::RCPtr<SetupItem> channelItem;
    // The last answer, which holds for as long as the setup has the same contents.
    mutable quor::GuardedPtr<Graphic> cachedGraphic;
    mutable double cachedValue = 0;
    mutable uint64_t cachedChangeCount = 0;
};
