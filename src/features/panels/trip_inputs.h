#pragma once

#include <vector>

#include "framework/models/field_traits.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel.h"

/// A channel of the trip computer that has settings.
struct TripChannel {
    quor::String name; ///< as the user reads it
    quor::GuardedPtr<Channel> target;
};

/// One column with the names.
class TripChannelModelTraits : public quor::FieldTraitsColumns<TripChannel> {
  public:
    TripChannelModelTraits();
};

using TripChannelModel = quor::VectorModel<TripChannel, TripChannelModelTraits>;

/// What the predefined channels for speed, distance and fuel read. It is a view of the setup: a locked one
/// and a package of screens have no such channels, and take no edits.
class TripInputs {
  public:
    enum class Input : uint8_t { Speed, OdometerSpeed, Distance, Fuel };

    explicit TripInputs(Setup& setup) : setup(setup) {}

    /// Whether the setup has the channels "Speed Input" and "Odometer".
    bool hasOdometer() const;
    /// As users read the input that a channel takes; empty for any other channel.
    quor::String inputName(const quor::RCPtr<SetupItem>& item) const;

    /// Null without one.
    SetupChannel* source(Input input) const;
    std::optional<LostChannel> lostSource(Input input) const;
    /// For all trips that count the same, in one undo step. Throws a quor::Exception, and changes nothing,
    /// for a source that is computed from one of them.
    void setSource(Input input, Channel* newSource) const;

    /// Those that the setup has.
    std::vector<TripChannel> trips() const;

  private:
    UnifiedChannel* find(const char* name) const;

    Setup& setup;
};
