/*
 * Keeps the distinct fonts of a setup in the order of a `std::set`, and offers them as rows and
 * menu items. A new model is empty until `rebuild` has run.
 */
#include "graphics/fonts/gauge_font_model.h"

#include <algorithm>

#include <wx/control.h>

#include "graphics/fonts/font_uses.h"
#include "setup/model/setup_item.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/properties/choice_policies.h"

GaugeFontModelTraits::GaugeFontModelTraits() {
    columns.emplace_back().textGetter = &GaugeFont::description;
}

void GaugeFontModel::rebuild(const Setup& setup) {
    const std::set<GaugeFont> fonts = fontsInUse(setup);
    // Both sides are sorted and free of duplicates, so equal sets compare equal and `assign` is
    // skipped.
    if (!std::ranges::equal(fonts, rows())) assign({fonts.begin(), fonts.end()});
}

GaugeFont GaugeFontModel::fontAt(int row) const {
    return row >= 0 && row < rowCount() ? rows()[row] : GaugeFont();
}

void GaugeFontModel::buildMenu(qwx::MenuPopup& menu,
                               const std::function<void(const GaugeFont&)>& onChosen) const {
    std::set<GaugeFont> fonts;
    for (GaugeFont font : rows()) {
        font.enableAA = quor::YesNoDefault::Default;
        fonts.insert(font);
    }
    // Each item owns copies, because `fonts` ends with this method.
    for (const GaugeFont& font : fonts)
        menu.append(wxControl::EscapeMnemonics(font.menuText()), [font, onChosen] { onChosen(font); });
}
