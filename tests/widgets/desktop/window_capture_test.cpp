/*
 * Compares captured windows pixel by pixel with picture(), which serves as the reference for what
 * is on the screen. The first test builds a panel with hidden, scrolled and clipped parts and
 * captures it in three ways. The second sends a capture through the clipboard to another program
 * and reads it back from a file.
 */
#include "widgets/desktop/window_capture.h"

#include <wx/dcmemory.h>
#include <wx/filename.h>
#include <wx/utils.h>

#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/windows/panel.h"

namespace {

class WindowCaptures : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    static bool isSame(const wxImage& first, const wxImage& second) {
        const std::size_t size = 3 * first.GetWidth() * first.GetHeight();
        // The sizes are compared first, so the data is read only when both images have equally
        // many bytes.
        return first.GetSize() == second.GetSize() &&
               std::equal(first.GetData(), first.GetData() + size, second.GetData());
    }
};

TEST_F(WindowCaptures, ShowWhatTheUserSees) {
    auto* button = new qwx::Button(panel, "Button");
    button->SetSize(wxRect({20, 20}, button->GetBestSize()));
    auto* hidden = new qwx::Panel(panel);
    hidden->SetSize(300, 20, 100, 100);
    // This child is not hidden itself, only its parent is. A capture that asked each window alone
    // would paint it red.
    auto* inHidden = new qwx::Panel(hidden);
    inHidden->SetBackgroundColour(*wxRED);
    inHidden->SetSize(10, 10, 50, 50);
    hidden->Hide();
    auto* scrolled = new qwx::ScrolledWindow(panel);
    scrolled->SetSize(20, 100, 200, 100);
    auto* large = new qwx::Panel(scrolled);
    large->SetBackgroundColour(*wxBLUE);
    large->SetSize(10, 10, 180, 400);
    scrolled->SetVirtualSize(180, 420);
    scrolled->SetScrollRate(10, 10);
    // Ten units of 10 pixels move the content up by 100, so the blue panel starts at y = -90 and
    // has to be cut at both ends.
    scrolled->Scroll(0, 10);
    const auto seen = picture(*panel);
    EXPECT_TRUE(isSame(qwx::renderWindowToBitmap(*panel).ConvertToImage(), seen));

    // The panel fills the frame's client area, so capturing the frame gives the same picture.
    EXPECT_TRUE(isSame(qwx::renderWindowToBitmap(*frame).ConvertToImage(), seen));

    wxBitmap page(panel->GetClientSize(), 24);
    wxMemoryDC dc(page);
    qwx::renderWindowToDC(*panel, dc);
    // The bitmap has to be released by the DC before it is read.
    dc.SelectObject(wxNullBitmap);
    EXPECT_TRUE(isSame(page.ConvertToImage(), seen));
}

TEST_F(WindowCaptures, ReachOtherProgramsOverTheClipboard) {
    auto* button = new qwx::Button(panel, "Button");
    button->SetSize(wxRect({20, 20}, button->GetBestSize()));
    const auto seen = picture(*panel);
    qwx::copyWindowImageToClipboard(*panel);
    const TemporaryFolder folder;
    const auto file = (folder.path / "picture.png").string();
    const auto command = "sh -c 'xclip -selection clipboard -o -t image/png > " + file + "'";
    // While it waits, wxExecute() goes on handling events, which lets this program hand over the
    // image that xclip asks for.
    ASSERT_EQ(wxExecute(wxString::FromUTF8(command), wxEXEC_SYNC), 0);
    // Image handlers are registered for the whole program, so PNG is added only if it is missing.
    if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
    const wxImage received(wxString::FromUTF8(file), wxBITMAP_TYPE_PNG);
    ASSERT_TRUE(received.IsOk());
    // PNG loses nothing, so even after the detour the pixels must be equal.
    EXPECT_TRUE(isSame(received, seen));
}

} // namespace
