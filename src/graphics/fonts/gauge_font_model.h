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

/// Lists the distinct fonts that a setup used at the last `rebuild`, in the order of GaugeFont.
class GaugeFontModel : public quor::DequeModel<GaugeFont, GaugeFontModelTraits> {
  public:
    /// Reads the fonts of a setup. Emits no signal if they are the same as before.
    void rebuild(const Setup& setup);
    /// Returns the font of a row, or one that isn't valid if there is no such row.
    GaugeFont fontAt(int row) const;
    /// Appends a menu item for each font. Fonts that differ only in their anti-aliasing share an item, and
    /// `onChosen` gets the font with the default anti-aliasing. The menu may outlive the model.
    void buildMenu(qwx::MenuPopup& menu, const std::function<void(const GaugeFont&)>& onChosen) const;
};
