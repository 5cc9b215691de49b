#pragma once

#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

class UnifiedChannel;

/// The numbers with which others compare a channel, while its conversion changes. What the user's own numbers
/// make of an input has no units, and is compared in those of this input: with 3 times the pressure in kPa, a
/// limit of 50 kPa is 50.
class ComparedNumbers {
  public:
    /// Notes their units.
    explicit ComparedNumbers(UnifiedChannel& channel);
    /// Has them follow where the channel has got units, or lost them.
    void follow() const;
    /// Has them follow a sum over time, or a rate, that counts in other units of its input. False for others,
    /// and where it has units that tell so.
    bool followCount() const;

  private:
    struct Reader {
        quor::RCPtr<SetupItem> reference;
        quor::units::UnitID units; ///< in which the value came
    };
    bool hasUnits() const;

    UnifiedChannel& channel;
    const bool hadUnits;
    const uint16_t formerKind; ///< of the conversion
    const quor::units::UnitID formerInput, formerOutput;
    const quor::units::UnitID formerLost;     ///< those in which a value without units was compared
    std::vector<Reader> readers, behindTexts; ///< the latter compare with the numbers behind texts of it
};

/// For a number behind a reference that the user has typed: it is in the units that he sees beside it, and
/// not in those that the channel has lost. So it counts like one behind a new reference.
void forgetLostUnits(const quor::RCPtr<SetupItem>& reference);
