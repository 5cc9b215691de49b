#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

class UnifiedChannel;

/// Whether a conversion of the channel's own passes its input on, as a new one does until the user scales it.
bool passesInputOn(const SetupItem& channel);

/// The numbers of a channel's conversion, while its input or its units change. They keep what they mean: what
/// made 2 bar of 1 V makes 29 psi of 1000 mV. Numbers without units stay, and so do all where the new units
/// are of another quantity.
class ConversionNumbers {
  public:
    /// Notes their units.
    explicit ConversionNumbers(UnifiedChannel& channel);

    /// Brings them into the units that the channel has now.
    void follow() const;

  private:
    struct Units {
        quor::units::UnitID read; ///< as the source shows it
        quor::units::UnitID input;
        quor::units::UnitID output;
    };
    Units currentUnits() const;

    UnifiedChannel& channel;
    Units former;
    bool isTableNew;
};
