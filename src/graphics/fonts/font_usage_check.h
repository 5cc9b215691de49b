#pragma once

#include <map>

#include "setup/store/setup_item_adaptor.h"

/// Makes sure before an export that each vector font of a gauge is embedded, and marks the embedded fonts
/// that are needed by VID_ITEM_IN_USE.
class FontUsageCheck {
  public:
    /// The item of a bare store that holds the setup's pages.
    explicit FontUsageCheck(Velmora5::ItemHandle root) : root(root) {}

    /// Throws a quor::Exception that names the first gauge whose font is missing.
    void run();

  private:
    void checkGauge(const SetupItemAdaptor& holder);

    const Velmora5::ItemHandle root;
    std::map<quor::String, SetupItemAdaptor> embeddedFonts;
};
