#pragma once

#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/guarded_object.h"
#include "setup/model/setup_item.h"

/// The sources of a CAN port by their messages. Without one, each edit of a signal searches the whole port,
/// so whoever makes or edits many keeps one meanwhile: see `CanSetupSignal::with`.
///
/// Sources may be removed at any time. New ones, and changes of identifiers, must be told by `update`, which
/// the signals that have the index do. It doesn't follow undo.
class CanSourceIndex final : public quor::GuardedObject {
  public:
    using Sources = std::vector<quor::RCPtr<SetupItem>>;

    CanSourceIndex(Setup& setup, uint32_t port);

    Setup& getSetup() const { return setup; }
    uint32_t port() const { return portNumber; }

    /// Equal for the sources of one message. Those with secret identifiers keep to themselves.
    static uint32_t messageKey(const SetupItem& source);
    static uint32_t messageKey(quor::CanId id, bool isSecret);
    /// The sources of a message, in the port's order.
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
    std::unordered_map<uint32_t, std::map<size_t, quor::RCPtr<SetupItem>>> messages; // each by rank
};
