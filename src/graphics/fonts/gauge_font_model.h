#pragma once

#include <functional>

#include "framework/models/random_access_model.h"
#include "graphics/fonts/gauge_font.h"

class Setup;
namespace qwx {
class MenuPopup;
}

/// One column without a title, which shows the fonts' descriptions.
class GaugeFontModelTraits : public quor::FieldTraitsColumns<GaugeFont> {
  public:
    GaugeFontModelTraits();
};

/// Lists the distinct fonts that a setup used at the last `rebuild`.
class GaugeFontModel : public quor::DequeModel<GaugeFont, GaugeFontModelTraits> {
  public:
    /// Reads the fonts of a setup.
    void rebuild(const Setup& setup);
    /// Returns the font of a row, or an invalid font if there is no such row.
    GaugeFont fontAt(int row) const;
    /// Appends a menu item for each font. Fonts that differ only in their anti-aliasing share an item.
    void buildMenu(qwx::MenuPopup& menu, const std::function<void(const GaugeFont&)>& onChosen) const;
};
