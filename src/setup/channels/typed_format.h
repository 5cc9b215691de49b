#pragma once

#include <optional>

#include "framework/units/unit_id.h"
#include "setup/store/setup_item_adaptor.h"

/// The format that a user has typed for a gauge, while the program has given that another one for other
/// units. It is kept beside the gauge's channel, so that it comes back also after the setup was closed.
struct TypedFormat {
    quor::String text;
    quor::units::UnitID units;

    static std::optional<TypedFormat> of(const SetupItemAdaptor& gauge);
    void keepFor(const SetupItemAdaptor& gauge) const;
    /// Displays have no use for it.
    static void forget(const SetupItemAdaptor& gauge);
};
