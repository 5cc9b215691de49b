#pragma once

#include <vector>

#include "framework/models/field_traits.h"
#include "framework/models/random_access_model.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel.h"

/// A channel of the trip computer that has settings.
struct TripChannel {
    quor::String name; ///< as shown to the user
    quor::GuardedPtr<Channel> target;
};

/// One column with the trips' names.
class TripChannelModelTraits : public quor::FieldTraitsColumns<TripChannel> {
  public:
    TripChannelModelTraits();
};

using TripChannelModel = quor::VectorModel<TripChannel, TripChannelModelTraits>;

/// The inputs of the predefined channels for speed, distance and fuel. In a locked setup and in a package of
/// screens, getters return null and setters do nothing.
class TripInputs {
  public:
    enum class Input : uint8_t { Speed, OdometerSpeed, Distance, Fuel };

    explicit TripInputs(Setup& setup) : setup(setup) {}

    /// True if the setup has the channels "Speed Input" and "Odometer".
    bool hasOdometer() const;
    /// Returns the title of the input that a channel reads, such as "Fuel Input". Empty if it reads none.
    quor::String inputName(const quor::RCPtr<SetupItem>& item) const;

    /// Returns null if there is no source.
    SetupChannel* source(Input input) const;
    std::optional<LostChannel> lostSource(Input input) const;
    /// Sets the source of all channels that read the input, in one undo step. Throws a quor::Exception if the
    /// source is computed from one of these channels.
    void setSource(Input input, Channel* newSource) const;

    std::vector<TripChannel> trips() const;

  private:
    UnifiedChannel* find(const char* name) const;

    Setup& setup;
};
