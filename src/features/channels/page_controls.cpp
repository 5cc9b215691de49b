/*
 * Builds the parts of a page: number fields, forms of labelled rows and panes with a splitter.
 * Splitters register their state as they are made, and setContent comes last to install the layout
 * and load the settings.
 */
#include "features/channels/page_controls.h"

#include "framework/base/numbers.h"
#include "widgets/inputs/double_edit.h"

qwx::DoubleEdit* PageControls::number(const char* key, double value) const {
    auto* const edit = make<qwx::DoubleEdit>(key, value);
    edit->setFormat([](double shown) { return quor::formatDouble(shown); });
    return edit;
}

qwx::SizerChain PageControls::form() {
    auto table = qwx::SizerChain::flex(0, 2);
    // The controls take the spare width, while the labels keep theirs.
    table.growColumn(1);
    return table;
}

void PageControls::addRow(qwx::SizerChain& form, const char* labelKey, wxWindow* control) const {
    form.add(label(labelKey), 0, wxALIGN_CENTRE_VERTICAL).add(control, 0, wxEXPAND);
}

wxSizer* PageControls::split(const char* key, wxSizer* first, wxSizer* second, qwx::SplitDirection direction,
                             int size) {
    auto* const layout = new qwx::SplitterLayout(page);
    layout->setPanes(first, second, direction);
    layout->setPaneSizes(size, -1);
    remember(layout->stateSetting(keyOf(key)));
    return layout;
}

wxSizer* PageControls::sized(const char* key, wxSizer* pane, qwx::SplitDirection direction, int size) {
    // A spacer serves as the second pane, so a single pane gets a splitter and a remembered size
    // too.
    return split(key, pane, qwx::SizerChain::vertical().addSpacer(0, 1).build(), direction, size);
}

wxSizer* PageControls::paneOf(wxWindow* window) {
    return qwx::SizerChain::vertical().add(window, 1, wxEXPAND).build();
}

int PageControls::widthOfColumns(int columns, int digits) const {
    constexpr int padding = 8;
    // Three columns whose digits are 40 pixels wide need 3 * (40 + 8) = 144.
    return columns * (page->GetTextExtent(wxString(L'9', size_t(digits))).x + padding);
}

void PageControls::setContent(qwx::SizerChain& content) {
    page->SetSizer(content.build());
    settings.loadFromApp();
}
