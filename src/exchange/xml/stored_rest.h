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

/// The values and the kinds of children of an item that something else takes care of.
struct LeftOut {
    std::vector<uint16_t> vids = {};
    std::vector<uint16_t> tids = {};
};

/// What an item holds beyond the words of an XML setup: all by which it differs from the item that is made of
/// those words. It stands in an element "stored", as the store's own XML.
///
/// The words may be edited. A rest that also holds what it replaces takes the place of nothing else; one
/// without, as in older files, replaces whatever they say.
class StoredRest {
  public:
    /// The second item may be empty.
    StoredRest(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    static StoredRest withReplaced(const SetupItemAdaptor& item, const SetupItemAdaptor& made,
                                   const LeftOut& leftOut);
    /// From the element in which the archive is. Throws a quor::Exception when that is damaged.
    explicit StoredRest(quor::Archive& archive);

    bool isEmpty() const;
    void write(quor::Archive& archive) const;
    /// Before any rest is applied: leaves out what the item's edited words tell.
    void yieldTo(const SetupItem& item);
    /// In the caller's undo step.
    void applyTo(SetupItem& item) const;

  private:
    explicit StoredRest(uint16_t tid) : others(Velmora5::appendItem(store.root(), tid)) {}
    void compareValues(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    void compareChildren(const SetupItemAdaptor& item, const SetupItemAdaptor& made, const LeftOut& leftOut);
    void compareReferences(const SetupItemAdaptor& item, const SetupItemAdaptor& made);

    Velmora5::Session store;
    SetupItemAdaptor others;   // the values, the whole lists of children and the references that differ
    SetupItemAdaptor replaced; // what the words make instead; with it, lists hold only what differs
    std::vector<uint16_t> missingVids;
    std::vector<uint16_t> missingTids;
    std::vector<uint16_t> missingReferences;
};

/// Gives an item the values and children of another one, of any store, and nothing else. What is so already
/// isn't written. In the caller's undo step.
void assignItem(SetupItem& item, const SetupItemAdaptor& source);
