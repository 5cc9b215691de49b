#include "app/shell/about_box.h"

#include "app/shell/installed_files.h"
#include "app/shell/version_text.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/installation.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

qwx::Label* boldLabel(wxWindow* parent, const quor::String& text) {
    auto* const label = new qwx::Label(parent, text);
    label->SetFont(label->GetFont().Bold());
    return label;
}

void showLicences() {
    const std::optional<quor::String> folder = quor::findInstalledFile("licenses");
    if (!folder) throw quor::Exception(translate("License texts not found."));
    showOnDesktop(*folder);
}

} // namespace

AboutBox::AboutBox(wxWindow* parent)
    : Dialog(parent, translate("About %1").arg(quor::product::title), wxDEFAULT_DIALOG_STYLE, "AboutBox") {
    constexpr int gap = 10;
    constexpr int centred = wxALIGN_CENTER_HORIZONTAL;
    auto* const logo = new qwx::ImageWidget(this, FindPngNamed("quor_logo_150"));
    logo->SetBackgroundColour(GetBackgroundColour());
    auto column = qwx::SizerChain::vertical(gap);
    // The version text gets a border of 4 * 10 = 40 at its left and right, so the column is at
    // least 80 wider than that text.
    column.add(logo, 0, centred)
        .add(boldLabel(this, quor::product::title), 0, centred)
        .add(new qwx::Label(this, versionText(), wxALIGN_CENTRE_HORIZONTAL), 0, centred | wxLEFT | wxRIGHT,
             4 * gap)
        .add(new qwx::LabelDivider(this), 0, wxEXPAND)
        .add(boldLabel(this, translate("Copyright © %0").arg(quor::product::maker)), 0, centred);
    auto* const licences = new qwx::Button(this, translate("View Licenses"));
    // The lambda captures the dialog because `runGuarded` needs a window to work with;
    // `showLicences` itself needs none.
    licences->clicked.connect(this, [this] { runGuarded(this, showLicences); });
    column.add(licences, 0, centred);

    auto content = qwx::SizerChain::vertical();
    content.add(column, 1, wxEXPAND | wxALL, gap - qwx::defaultBorder());
    setContent(content, wxDefaultSize);
}
