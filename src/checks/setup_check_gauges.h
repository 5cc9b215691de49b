#pragma once

#include <set>

#include "gauges/gauge.h"
#include "setup/model/setup_check_algorithm.h"

class ScreenPage;

/// Reports gauges that the display doesn't support, and texts that it can't show or shows in another
/// font. Supported gauges report all other faults themselves.
class SetupCheckGauges final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    GaugeList dueGauges(const ScreenPage& page);
    void checkGauges(const GaugeList& gauges);

    bool hasCharsetConflicts = false;
    bool hasLostCharacters = false;
    bool hasReplacedFonts = false;
    std::set<quor::String> embeddedFonts; ///< as of the last run
    bool haveFontsChanged = false;
};
