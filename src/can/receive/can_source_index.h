#pragma once

#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/guarded_object.h"
#include "setup/model/setup_item.h"

/// Finds the sources of a message on a CAN port. Use an index while you make or change many signals, as each
/// change would otherwise search the whole port: see `CanSetupSignal::with`.
///
/// Call `update` for a new source, and after a change of an identifier. Signals that use the index call
/// `update` themselves. The index isn't updated when the user undoes a step.
class CanSourceIndex final : public quor::GuardedObject {
  public:
    using Sources = std::vector<quor::RCPtr<SetupItem>>;

    CanSourceIndex(Setup& setup, uint32_t port);

    Setup& getSetup() const { return setup; }
    uint32_t port() const { return portNumber; }

    /// Returns a number that is the same for all sources of a message. An open and a secret identifier never
    /// have the same number.
    static uint32_t messageKey(const SetupItem& source);
    static uint32_t messageKey(quor::CanId id, bool isSecret);
    /// Returns the sources of a message in the port's order.
    Sources find(uint32_t key) const;
    void update(const quor::RCPtr<SetupItem>& source);

  private:
    struct Place {
        uint32_t key;
        size_t rank;
    };

    Setup& setup;
    const uint32_t portNumber;
    std::unordered_map<quor::RCPtr<SetupItem>, Place> places;
    // The sources of each message, by rank.
    std::unordered_map<uint32_t, std::map<size_t, quor::RCPtr<SetupItem>>> messages;
};
