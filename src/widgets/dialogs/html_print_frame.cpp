#include "widgets/dialogs/html_print_frame.h"

#include <wx/clipbrd.h>
#include <wx/html/htmprint.h>

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

namespace qwx {

namespace {

/// Selects no range of pages. Otherwise the desktop's dialog would preselect only the first page.
class WholePrintout final : public wxHtmlPrintout {
    using wxHtmlPrintout::wxHtmlPrintout;

    void GetPageInfo(int* first, int* last, int* chosenFirst, int* chosenLast) override {
        wxHtmlPrintout::GetPageInfo(first, last, chosenFirst, chosenLast);
        *chosenFirst = *chosenLast = 0;
    }
};

class HtmlPrinting final : public wxHtmlEasyPrinting {
    using wxHtmlEasyPrinting::wxHtmlEasyPrinting;

    wxHtmlPrintout* CreatePrintout() override {
        auto* const printout = new WholePrintout(GetName());
        printout->SetMargins(*GetPageSetupData());
        return printout;
    }
};

/// Returns the shared printing settings, which keep the user's choice of paper and printer.
wxHtmlEasyPrinting& printing() {
    // Never destroyed, so that it outlives the toolkit.
    static auto& shared = *new HtmlPrinting(wxGetTranslation(L"Printing"));
    return shared;
}

/// Returns the page with its encoding declared in its head.
quor::String declaringUtf8(const quor::String& page) {
    const wxString declaration = L"<meta http-equiv=\"Content-Type\" content=\"text/html; charset=utf-8\">";
    const wxString lower = page.Lower();
    wxString declaring = page;
    if (const size_t head = lower.find(L"<head>"); head != wxString::npos) {
        declaring.insert(head + 6, declaration);
    } else {
        const size_t body = lower.find(L"<body");
        declaring.insert(body == wxString::npos ? 0 : body, L"<head>" + declaration + L"</head>");
    }
    return declaring;
}

} // namespace

HtmlPrintFrame::HtmlPrintFrame(wxWindow* parent, const quor::String& title)
    : Frame(parent, title, {800, 600}, wxDEFAULT_FRAME_STYLE | wxFRAME_TOOL_WINDOW | wxFRAME_FLOAT_ON_PARENT),
      view(new HtmlView(this, wxHW_SCROLLBAR_AUTO)) {
    gtk::ignoreModalDialogs(*this); // a modal dialog may have opened this window
    SetSizer(SizerChain::vertical()
                 .add(SizerChain::vertical().add(view, 1, wxEXPAND).add(createButtons(), 0, wxEXPAND), 1,
                      wxEXPAND | wxALL, defaultBorder())
                 .build());
    Layout();
    CentreOnParent();

    auto& pageSetup = *printing().GetPageSetupData();
    pageSetup.SetMarginTopLeft({10, 10}); // in millimetres
    pageSetup.SetMarginBottomRight({10, 10});
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent&) { showMenu(false); });
    view->Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent&) { showMenu(true); });
}

HtmlPrintFrame::~HtmlPrintFrame() {
    if (printing().GetParentWindow() == this) printing().SetParentWindow(nullptr);
}

wxSizer* HtmlPrintFrame::createButtons() {
    const auto create = [this](const char* label, auto action) {
        auto* const button = new Button(this, quor::translate(label));
        button->clicked.connect(this, action);
        return button;
    };
    auto buttons = SizerChain::horizontal();
    buttons.add(create("Page &Setup...", &HtmlPrintFrame::setUpPage))
        .add(create("Print Pre&view...", &HtmlPrintFrame::preview))
        .add(create("&Print...", &HtmlPrintFrame::print))
        .addSpacer(0, 1)
        .add(create("&Close", [this] { Close(); }));
    return buttons.build();
}

void HtmlPrintFrame::setHtml(const quor::String& shown, const quor::String& newPrintable) {
    printable = newPrintable.empty() ? shown : newPrintable;
    view->SetPage(shown);
}

// ---- Printing

void HtmlPrintFrame::setUpPage() {
    printing().SetParentWindow(this);
    printing().PageSetup();
}

void HtmlPrintFrame::preview() {
    printing().SetParentWindow(this);
    printing().PreviewText(printable);
    for (auto* const child : GetChildren())
        if (child->IsTopLevel()) gtk::ignoreModalDialogs(*child); // like this window
}

void HtmlPrintFrame::print() {
    printing().SetParentWindow(this);
    printing().PrintText(printable);
}

// ---- Copying and saving

void HtmlPrintFrame::showMenu(bool onPage) {
    MenuPopup menu;
    menu.append(quor::translate("Copy"), [this] { copySelection(); });
    if (onPage) {
        menu.append(quor::translate("Copy HTML"), [this] { copyHtml(); });
        menu.append(quor::translate("Save HTML"), [this] { runGuarded(this, [this] { saveHtml(); }); });
    }
    popUpContextMenu(*this, menu);
}

void HtmlPrintFrame::copySelection() {
    wxCommandEvent copy(wxEVT_MENU, wxID_COPY);
    copy.SetEventObject(view);
    view->ProcessWindowEvent(copy);
}

void HtmlPrintFrame::copyHtml() const {
    const wxClipboardLocker clipboard;
    if (!clipboard) return;
    const std::string html = printable.toUtf8();
    auto* const data = new wxCustomDataObject(wxDF_HTML); // wxHTMLDataObject would write past its buffer
    data->SetData(html.size(), html.data());
    wxTheClipboard->SetData(data);
}

void HtmlPrintFrame::saveHtml() {
    FileDialogOptions file{.message = quor::translate("Save HTML"),
                           .wildcard = "*.html|*.html",
                           .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    if (file.show(this)) writeFileWithProgress(this, file.path, declaringUtf8(printable).toUtf8());
}

} // namespace qwx
