#pragma once

#include <set>

#include "gauges/gauge.h"
#include "setup/model/setup_check_algorithm.h"

class ScreenPage;

/// Tells of gauges that the display lacks, and of texts that it can't show, or only in another font, and lets
/// all other gauges check themselves.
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
    std::set<quor::String> embeddedFonts; ///< when it last ran
    bool haveFontsChanged = false;
};
