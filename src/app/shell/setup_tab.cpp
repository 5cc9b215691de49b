/*
 * Shows the settings pages that the open setup's display type offers, with a list on one side and
 * the chosen page on the other. Pages are identified by their index in the table, which the list
 * and the vector of panels share. Every change of page goes through show(), which has make() build
 * a panel when it is first needed. Later setups are passed on to the panels that exist by then.
 */
#include "app/shell/setup_tab.h"

#include <memory>

#include "app/shell/page_list.h"
#include "setup/model/setup.h"
#include "setup/panels/setup_panel.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/sizer_chain.h"

SetupTab::SetupTab(wxWindow* parent, std::span<const SetupTabPage> table)
    : AppPanel(parent, "SetupTab"),
      table(table),
      pages(table.size()),
      list(new PageList(this)),
      container(new qwx::PageContainer(this)) {
    for (const SetupTabPage& page : table) list->addPage(page.title, page.icon);
    // Until a setup arrives, no page is offered and none is shown.
    list->offer([](size_t) { return false; });
    show(std::nullopt);
    list->chosen.connect(this, [this](size_t page) { show(page); });

    constexpr size_t lettersInTitle = 22;
    // The width is measured in the list's own font, so it follows the font size.
    list->SetMinSize(wxSize(list->GetTextExtent(wxString(L'A', lettersInTitle)).x, 1));
    container->SetMinSize(wxSize(1, 1));
    auto row = qwx::SizerChain::horizontal(3 * qwx::defaultBorder());
    row.add(list, 0, wxEXPAND).add(container, 1, wxEXPAND | wxBOTTOM, 2 * qwx::defaultBorder());
    SetSizer(qwx::SizerChain::vertical().add(row, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
}

void SetupTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    AppPanel::setSetup(newSetup);
    for (SetupPanel* const page : pages)
        if (page) page->setSetup(newSetup);
    list->offer([this](size_t page) { return offers(page); });
    // A page that is still selected stays. Otherwise the first offered page in the table's order
    // is taken, or none.
    std::optional<size_t> shown = list->selectedPage();
    for (size_t page = 0; page < pages.size() && !shown; ++page)
        if (offers(page)) shown = page;
    show(shown);
}

bool SetupTab::showNode(const quor::RCPtr<SetupNode>& node) {
    for (size_t page = 0; page < pages.size(); ++page) {
        // The search has to build each offered page to ask it, up to the one that accepts the
        // node.
        if (!offers(page) || !make(page).showNode(node)) continue;
        show(page);
        return true;
    }
    return false;
}

quor::String SetupTab::currentPageName() const {
    const std::optional<size_t> page = list->selectedPage();
    return page ? table[*page].key : "";
}

bool SetupTab::selectPageByName(const quor::String& key) {
    if (!getSetup()) return false;
    for (size_t page = 0; page < table.size(); ++page) {
        if (key != quor::String(table[page].key)) continue;
        // A known page that isn't offered still returns true, but the shown page doesn't change.
        if (offers(page)) show(page);
        return true;
    }
    return false;
}

bool SetupTab::offers(size_t page) const {
    return getSetup() && (!table[page].isOffered || table[page].isOffered(getSetup()->getDisplayType()));
}

SetupPanel& SetupTab::make(size_t page) {
    if (pages[page]) return *pages[page];
    std::unique_ptr<SetupPanel> made(table[page].make(container));
    container->addPage(made.get());
    // The panel gets its setup before it is entered in the vector. If this throws, the pointer
    // deletes the panel and the entry stays null; after release(), the parent window owns it.
    made->setSetup(getSetup());
    pages[page] = made.release();
    return *pages[page];
}

void SetupTab::show(std::optional<size_t> page) {
    list->selectPage(page);
    container->showPage(page ? &make(*page) : nullptr);
}

EditCommands* SetupTab::editTarget() {
    const std::optional<size_t> page = list->selectedPage();
    // The entry isn't null, since show() makes each page that it selects.
    return page ? pages[*page]->editTarget() : nullptr;
}
