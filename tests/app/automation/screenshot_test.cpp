/*
 * Takes pictures of windows and menus in the way scripts do and compares them with the real
 * windows. The fixture writes each picture into a temporary folder and loads it again, so the file
 * formats are tested along the way. One test stands apart: it checks how transparency is worked
 * out from two pictures of the same window, one over white and one over black.
 */
#include "app/automation/screenshot.h"

#include <wx/clipbrd.h>

#include "app/automation/automated_window.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/frames/dialog.h"

using quor::String;

namespace {

class Screenshots : public AutomatedWindow {
  protected:
    Screenshots() {
        // Image handlers are kept for the whole process, so they are added only if an earlier test
        // hasn't done so.
        if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
        if (!wxImage::FindHandler(wxBITMAP_TYPE_JPEG)) wxImage::AddHandler(new wxJPEGHandler);
    }

    // Returns an invalid image if no file was written, which tests can ask with IsOk. The default
    // name has its ending in capitals, so that is covered too.
    wxImage take(AutomationOptions options, const char* file = "picture.PNG") {
        const String path = quor::fromSystemPath(folder.path / file);
        options["outputFile"] = path;
        takeScreenshot(*shell, options);
        return quor::pathExists(path) ? wxImage(path) : wxImage();
    }
};

bool isSame(const wxImage& left, const wxImage& right) {
    // The sizes must be compared first, as std::equal would otherwise read past the end of a
    // smaller image. Each pixel has 3 bytes; transparency isn't compared.
    return left.GetSize() == right.GetSize() &&
           std::equal(left.GetData(), left.GetData() + 3 * left.GetWidth() * left.GetHeight(),
                      right.GetData());
}

} // namespace

TEST(Transparency, ExplainsWhatIsSeenOverWhiteAndBlack) {
    struct Case {
        wxColour onWhite, onBlack, expected;
    };
    // The more a pixel lets through, the more it differs between white and black. For half red,
    // green is 127 over white and 0 over black, so the opacity is 255 - 127 = 128. The colour
    // follows from the value over black: 128 * 255 / 128 = 255 for red.
    const Case cases[] = {
        {{10, 20, 30}, {10, 20, 30}, {10, 20, 30, 255}}, // opaque
        {{255, 255, 255}, {0, 0, 0}, {255, 255, 255, 0}},
        {{127, 127, 127}, {0, 0, 0}, {0, 0, 0, 128}},     // a black shadow
        {{255, 127, 127}, {128, 0, 0}, {255, 0, 0, 128}}, // half red
    };
    for (const auto& [onWhite, onBlack, expected] : cases) {
        wxImage white(2, 1), black(2, 1);
        white.SetRGB(wxRect(0, 0, 2, 1), onWhite.Red(), onWhite.Green(), onWhite.Blue());
        black.SetRGB(wxRect(0, 0, 2, 1), onBlack.Red(), onBlack.Green(), onBlack.Blue());
        // The rectangle covers only the right pixel and marks what is opaque: there the picture
        // over white is taken as it is. The left pixel is calculated from both pictures.
        const wxImage result = withTransparency(white, black, wxRect(1, 0, 1, 1));
        // Colours are whole numbers, so rounding may shift the result by 1.
        EXPECT_NEAR(result.GetAlpha(0, 0), expected.Alpha(), 1);
        EXPECT_NEAR(result.GetRed(0, 0), expected.Red(), 1);
        EXPECT_NEAR(result.GetGreen(0, 0), expected.Green(), 1);
        EXPECT_EQ(result.GetAlpha(1, 0), 255);
        EXPECT_EQ(result.GetRed(1, 0), onWhite.Red());
    }
}

TEST_F(Screenshots, ShowWhatTheScreenShows) {
    // A frame stretches an only child over its whole area. With a panel in between, the part keeps
    // its 50 by 40 pixels.
    auto* const part = new wxPanel(new wxPanel(frame), wxID_ANY, wxPoint(10, 10), wxSize(50, 40));
    part->SetName(String("part"));
    part->SetBackgroundColour(*wxRED);
    frame->SetName(String("frame"));
    settle();
    const wxImage whole = take({{"name", "frame"}}); // the frame is behind the main window
    EXPECT_TRUE(isSame(whole, picture(*frame)));

    // The margin is added on each side, so 10 makes the picture 20 wider and higher. Outside the
    // frame it is transparent, inside it is opaque.
    const wxImage wider = take({{"name", "frame"}, {"expand", 10}});
    EXPECT_EQ(wider.GetSize(), whole.GetSize() + wxSize(20, 20));
    ASSERT_TRUE(wider.HasAlpha());
    EXPECT_EQ(wider.GetAlpha(2, 2), 0);
    EXPECT_EQ(wider.GetAlpha(wider.GetWidth() / 2, wider.GetHeight() / 2), 255);

    const wxImage child = take({{"name", "part"}}, "child.jpeg");
    EXPECT_EQ(child.GetSize(), part->GetSize());
    EXPECT_FALSE(child.HasAlpha());
    // JPEG is lossy, so the red may be slightly off.
    EXPECT_NEAR(child.GetRed(25, 20), 255, 3);
}

TEST_F(Screenshots, AWindowMayGoWhileItsPictureIsTaken) {
    auto* const part = new wxPanel(frame);
    part->SetName(String("part"));
    settle();
    // Runs as soon as events are handled while the picture is being taken. The window must then be
    // missed with an exception, not used any further.
    frame->CallAfter([&] { part->Destroy(); });
    EXPECT_THROW(take({{"name", "part"}, {"focus", false}}), quor::Exception);
}

TEST_F(Screenshots, WindowsPaintThemselvesWhereNobodySeesThem) {
    auto* const hidden = new wxPanel(new wxPanel(frame), wxID_ANY, wxPoint(10, 10), wxSize(50, 40));
    hidden->SetName(String("hidden"));
    hidden->SetBackgroundColour(*wxRED);
    hidden->Hide();
    frame->Lower();
    // Nothing of this panel is on the screen, so the picture can only come from its own painting.
    // It must be hidden again afterwards.
    const wxImage printed = take({{"name", "hidden"}, {"print", true}, {"focus", false}});
    EXPECT_EQ(printed.GetSize(), wxSize(50, 40));
    EXPECT_EQ(printed.GetRed(25, 20), 255);
    EXPECT_EQ(printed.GetGreen(25, 20), 0);
    EXPECT_FALSE(hidden->IsShown());

    frame->Hide();
    // Printing helps with a hidden child, but not if the frame around it is hidden.
    EXPECT_THROW(take({{"name", "hidden"}, {"print", true}}), quor::Exception);
    frame->Show();
}

TEST_F(Screenshots, GoIntoFilesOfEveryKind) {
    for (const char* const file :
         {"picture.png", "picture.bmp", "picture.jpg", "picture.tif", "picture.TIFF"})
        EXPECT_EQ(take({}, file).GetSize(), window->GetSize()) << file;
}

TEST_F(Screenshots, NeedAPlaceToGo) {
    EXPECT_THROW(takeScreenshot(*shell, {}), AutomationError);
    EXPECT_THROW(take({{"name", "nobody"}}), AutomationError);
    EXPECT_THROW(take({{"menu", true}}), AutomationError);
    EXPECT_THROW(take({}, "missing/picture.png"), quor::Exception);
    EXPECT_THROW(take({}, "picture.xyz"), quor::Exception);

    // The fixture still passes a file name, but with the clipboard as target no file may be
    // written.
    EXPECT_FALSE(take({{"clipboard", true}}, "copied.png").IsOk());
    // Keeps the clipboard open until the test ends, so it has to come after the picture was put
    // there.
    const wxClipboardLocker clipboard;
    wxBitmapDataObject copied;
    ASSERT_TRUE(wxTheClipboard->GetData(copied));
    EXPECT_EQ(copied.GetBitmap().GetSize(), window->GetSize());
}

TEST_F(Screenshots, ShowTheOpenMenu) {
    qwx::MenuPopup menu;
    for (int item = 0; item < 10; ++item) menu.append(String("Entry %0").arg(item), [] {});
    wxImage taken;
    // PopupMenu returns only when the menu is closed, so the picture is taken from a posted
    // function. Without the Escape at its end the test would hang.
    window->CallAfter([&] {
        settle();
        taken = take({{"menu", true}}, "menu.png");
        press(WXK_ESCAPE);
    });
    window->PopupMenu(&menu, 100, 100);
    ASSERT_TRUE(taken.IsOk());
    // The exact size depends on the font and the theme, so only limits are checked.
    EXPECT_GT(taken.GetHeight(), 100);
    EXPECT_LT(taken.GetWidth(), 400);
}
