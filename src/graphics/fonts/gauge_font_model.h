#pragma once

#include <functional>

#include "framework/models/random_access_model.h"
#include "graphics/fonts/gauge_font.h"

class Setup;
namespace qwx {
class MenuPopup;
}

/// One column without a title, with the fonts' descriptions, and what stands for those that aren't installed.
class GaugeFontModelTraits : public quor::FieldTraitsColumns<GaugeFont> {
  public:
    GaugeFontModelTraits();
};

/// The distinct fonts that a setup uses, in their order, as they were at the last `rebuild`.
class GaugeFontModel : public quor::DequeModel<GaugeFont, GaugeFontModelTraits> {
  public:
    /// Announces nothing when the fonts are the same.
    void rebuild(const Setup& setup);
    /// A font that isn't valid when there is no such row.
    GaugeFont fontAt(int row) const;
    /// Appends an item for each font, whatever its anti-aliasing, which isn't handed over. The menu may
    /// outlive the model.
    void buildMenu(qwx::MenuPopup& menu, const std::function<void(const GaugeFont&)>& onChosen) const;
};
