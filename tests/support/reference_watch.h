#pragma once

#include <map>
#include <unordered_set>
#include <utility>

#include <gtest/gtest.h>

#include "setup/model/channel_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_item_walker.h"

/// Checks that no new item takes over the references to a channel that was removed. An item that the user has
/// renamed may do so.
class ReferenceWatch {
  public:
    /// Reads the references, and compares them with those of the last call.
    testing::AssertionResult look(const Setup& setup) {
        std::map<Place, Link> found;
        std::unordered_set<quor::RCPtr<SetupItem>> present;
        testing::AssertionResult result = testing::AssertionSuccess();
        SetupItemWalker().walk(setup.getRoot(), [&](const quor::RCPtr<SetupItem>& item) {
            present.insert(item);
            if (item->getTid() != TID_REFERENCE) return;
            const quor::RCPtr<SetupItem> owner = item->getParent();
            const auto number = item->getValueOr<uint16_t>(VID_RID, 0);
            const Link now{item->getUtf8String(VID_NAME), owner->getReference(number)};
            const Place place{owner, number};
            found[place] = now;
            const auto before = links.find(place);
            const bool isSame = before == links.end() || before->second.name != now.name ||
                                before->second.target == now.target;
            if (!isSame && now.target && isOfUser(*now.target) && !known.contains(now.target))
                result = testing::AssertionFailure()
                         << "A new item is read in place of another \"" << now.name << "\", by reference "
                         << number << " of \"" << owner->getUtf8String(VID_NAME) << "\"";
        });
        links = std::move(found);
        known = std::move(present);
        return result;
    }
    /// Reads the references without comparing them. Call this after undo and redo, which replace removed
    /// items by new ones.
    void remember(const Setup& setup) {
        links.clear();
        static_cast<void>(look(setup));
    }

  private:
    struct Link {
        std::string name;
        quor::RCPtr<SetupItem> target;
    };
    struct Place {
        quor::RCPtr<SetupItem> owner;
        uint16_t number;
        bool operator<(const Place& other) const {
            return std::pair(owner.get(), number) < std::pair(other.owner.get(), other.number);
        }
    };

    /// Channels that the program makes itself don't count, since it also replaces them.
    static bool isOfUser(const SetupItem& item) {
        return std::ranges::count(channelTids, item.getTid()) && !item.getBool(VID_AUTO, false) &&
               !getXref(item, RID_SENSOR_OUTPUT);
    }

    std::map<Place, Link> links;
    std::unordered_set<quor::RCPtr<SetupItem>> known;
};
