#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

class SetupItem;

namespace quor {
class Archive;
}

/// The VIDs of the values and the TIDs of the children that a StoredRest leaves out.
struct LeftOut {
    std::vector<uint16_t> vids = {};
    std::vector<uint16_t> tids = {};
};

/// The part of an item that the readable elements of an XML setup don't contain. It is written as an element
/// "stored", in the store's own XML format.
///
/// Only a rest made by `withReplaced` keeps the user's edits of the readable elements.
class StoredRest {
  public:
    /// Makes the rest of `item`. `made` is the item that is made from the readable elements; it may be empty.
    StoredRest(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    static StoredRest withReplaced(const SetupItemAdaptor& item, const SetupItemAdaptor& made,
                                   const LeftOut& leftOut);
    /// Reads the rest from the archive's current element. Throws a quor::Exception if it is damaged.
    explicit StoredRest(quor::Archive& archive);

    bool isEmpty() const;
    bool hasValue(uint16_t vid) const { return others.hasValue(vid); }
    void write(quor::Archive& archive) const;
    /// Removes from the rest what the user has edited. Call this for all rests before applying the first.
    void yieldTo(const SetupItem& item);
    /// Applies the rest to the item, as a part of the caller's undo step.
    void applyTo(SetupItem& item) const;

  private:
    explicit StoredRest(uint16_t tid) : others(Velmora5::appendItem(store.root(), tid)) {}
    void compareValues(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    void compareChildren(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    void compareReferences(const SetupItemAdaptor& item, const SetupItemAdaptor& made);

    Velmora5::Session store;
    SetupItemAdaptor others; // the contents that differ from the readable elements
    // The contents of the readable elements that `others` replaces.
    SetupItemAdaptor replaced;
    std::vector<uint16_t> missingVids;
    std::vector<uint16_t> missingTids;
    std::vector<uint16_t> missingReferences;
};

/// Makes an item's values and children equal to those of another item, as a part of the caller's undo step.
void assignItem(SetupItem& item, const SetupItemAdaptor& source);
