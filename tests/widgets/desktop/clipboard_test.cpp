/*
 * Exchanges clipboard contents with a second program, xclip, because a program that reads back its
 * own data would not prove that others can. One test sends text out and back; the other lets the
 * content change hands and checks that the known formats follow.
 */
#include "widgets/desktop/clipboard_formats.h"

#include <wx/clipbrd.h>
#include <wx/process.h>
#include <wx/utils.h>

#include "support/window_test.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/desktop/window_capture.h"
#include "widgets/windows/panel.h"

namespace {

class Clipboards : public WindowTest {
  protected:
    /// Returns what another program gets from the clipboard.
    static wxString fetch(const char* target) {
        wxArrayString lines;
        const auto command = std::string("xclip -selection clipboard -o -t ") + target;
        wxExecute(wxString::FromUTF8(command), lines);
        return wxJoin(lines, '\n');
    }
};

TEST_F(Clipboards, GiveTextsToOtherProgramsAndBack) {
    // Holds two-byte characters, a line break and one beyond U+FFFF, which needs four bytes in
    // UTF-8.
    const quor::String text(L"Ölpreßdruck 5 µm\n\U0001F3CE");
    qwx::setClipboardText(text);
    EXPECT_EQ(qwx::clipboardText(), text);
    EXPECT_EQ(quor::String(fetch("UTF8_STRING")), text);
    qwx::setClipboardText({});
    // An empty text is still a text, unlike std::nullopt below, which means that the clipboard
    // holds none.
    EXPECT_EQ(qwx::clipboardText(), quor::String());
}

TEST_F(Clipboards, TellWhatTheyHoldWithoutBeingAsked) {
    wxExecute(wxS("sh -c 'printf text | xclip -selection clipboard > /dev/null'"), wxEXEC_SYNC);
    ASSERT_TRUE(runUntil([] { return fetch("UTF8_STRING") == wxS("text"); }));
    EXPECT_EQ(qwx::clipboardText(), quor::String("text"));
    const qwx::ClipboardFormats& formats = qwx::ClipboardFormats::instance();
    EXPECT_TRUE(formats.containsText()) << "though nobody has asked before";

    const wxDataFormat own(wxString::FromUTF8("application/x-varneth-test"));
    EXPECT_FALSE(formats.contains(own));
    {
        // The clipboard is closed again at the end of this block, before the wait below. SetData()
        // takes ownership of the object and replaces the text.
        const wxClipboardLocker lock;
        wxTheClipboard->SetData(new wxCustomDataObject(own));
    }
    EXPECT_TRUE(runUntil([&] { return formats.contains(own); }));
    EXPECT_FALSE(formats.containsText());
    EXPECT_EQ(qwx::clipboardText(), std::nullopt);
}

} // namespace
