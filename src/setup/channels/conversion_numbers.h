#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

class UnifiedChannel;

/// Whether a conversion of the channel's own passes its input on, as a new one does until the user scales it.
bool passesInputOn(const SetupItem& channel);
/// Whether it makes the same number of other units. Only its user can mean that.
bool renamesInput(const SetupItem& channel);

/// Has the channel's conversion, or a copy of it, tell for which input units its numbers are. Another channel
/// that gets it may read others, and so may this one when it comes back.
void tellInputUnits(SetupItemAdaptor sensor, const SetupItem& channel);

/// Whether the channel has texts or pictures, which belong to whole numbers. Others would seldom be.
bool hasCodes(const SetupItem& channel);
/// Such a channel goes on to take its input in the units for which they were chosen. False for others.
bool keepInputUnits(SetupItem& channel, const quor::units::UnitID& units);

/// The numbers of a channel's conversion, while its input or its units change. They keep what they mean: what
/// made 2 bar of 1 V makes 29 psi of 1000 mV. Numbers without units stay, and so do all where the new units
/// are of another quantity.
class ConversionNumbers {
  public:
    /// Notes their units.
    explicit ConversionNumbers(UnifiedChannel& channel);

    /// Whether the conversion is the channel's own, and does nothing yet but to make other units of its
    /// input.
    bool isUnscaled() const;
    /// Brings them into the units that the channel has now.
    void follow() const;
    /// Whether the channel's values have only got another name for their units.
    bool areOnlyNamed() const;

  private:
    struct Units {
        quor::units::UnitID read; ///< as the source shows it
        quor::units::UnitID input;
        quor::units::UnitID output;
    };
    Units currentUnits() const;

    UnifiedChannel& channel;
    Units former;
    bool isNew;          ///< nobody has edited the conversion
    bool onlyMakesUnits; ///< of its input, whatever the ends of its table
};
