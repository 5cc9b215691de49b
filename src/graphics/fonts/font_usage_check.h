#pragma once

#include <map>

#include "setup/store/setup_item_adaptor.h"

/// Checks before an export that all vector fonts of the gauges are embedded. Sets VID_ITEM_IN_USE in the
/// embedded fonts that gauges use.
class FontUsageCheck {
  public:
    /// `root` is the item that holds the setup's pages.
    explicit FontUsageCheck(Velmora5::ItemHandle root) : root(root) {}

    /// Checks and marks the fonts. Throws a quor::Exception if a font is missing.
    void run();

  private:
    void checkGauge(const SetupItemAdaptor& holder);

    const Velmora5::ItemHandle root;
    std::map<quor::String, SetupItemAdaptor> embeddedFonts;
};
