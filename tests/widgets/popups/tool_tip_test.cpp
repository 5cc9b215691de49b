/*
 * Checks the service that shows tool tips for the control under the pointer. The fixture starts
 * the shared service, shortens its dwell time and parks the pointer on the panel beside the
 * control. Tests move the pointer and wait with shows() until a visible tip among the frame's
 * children has the expected text. An empty text there means that no tip is shown.
 */
#include "widgets/popups/tool_tip.h"

#include <wx/button.h>
#include <wx/panel.h>

#include "support/window_test.h"

namespace {

class ToolTips : public WindowTest {
  protected:
    qwx::ToolTipService& service = qwx::ToolTipService::instance();
    wxPanel* const panel = new wxPanel(frame);
    wxWindow* const control = new wxPanel(panel, wxID_ANY, {50, 50}, {100, 40});

    void SetUp() override {
        service.start();
        service.setDwellTime(0.01);
        // The long time keeps a tip from leaving by itself while a test looks at it.
        service.setShowTime(60);
        settle();
        moveMouse(*panel, {5, 5});
    }
    std::string shownText() const {
        for (auto* child : frame->GetChildren()) {
            const auto* toolTip = dynamic_cast<qwx::ToolTip*>(child);
            if (toolTip && toolTip->IsShown()) return toolTip->text().toUtf8();
        }
        return {};
    }
    bool shows(const std::string& text) {
        return runUntil([&] { return shownText() == text; });
    }
};

TEST_F(ToolTips, ComeWhereThePointerRestsAndGoWithIt) {
    // The characters < and & and the line break have to appear as they are, not as markup or a
    // mnemonic.
    control->SetToolTip(quor::String("Brake pressure < 5 bar\nfront & rear"));
    moveMouse(*control, {10, 10});
    EXPECT_TRUE(shows("Brake pressure < 5 bar\nfront & rear"));
    keepPicture(*frame, "tool_tip");
    EXPECT_TRUE(frame->IsActive());
    moveMouse(*control, {12, 10});
    EXPECT_TRUE(shows("Brake pressure < 5 bar\nfront & rear"));
    moveMouse(*panel, {5, 5});
    EXPECT_TRUE(shows(""));

    service.setShowTime(0.01);
    moveMouse(*control, {10, 10});
    EXPECT_TRUE(shows("Brake pressure < 5 bar\nfront & rear"));
    // The pointer still rests here, so only the short show time can have ended the tip.
    EXPECT_TRUE(shows(""));
}

TEST_F(ToolTips, LetClicksThrough) {
    control->SetToolTip(quor::String("Where the signal begins"));
    moveMouse(*control, {10, 20});
    EXPECT_TRUE(shows("Where the signal begins"));
    int clicks = 0;
    panel->Bind(wxEVT_LEFT_DOWN, [&](wxMouseEvent&) { ++clicks; });
    // This point is 10 pixels right of the pointer and 30 below it, past the control's lower edge
    // at 90, so the panel has to get the click.
    click(*panel, {70, 100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ToolTips, AskTheWindowsAroundTheControl) {
    panel->Bind(EVT_TOOL_TIP_QUERY, [&](QwxToolTipQueryEvent& event) {
        if (event.window == control) event.text = "<!--html--><b>Bold</b>";
    });
    // The child covers the control and has no text of its own. The handler answers only for the
    // control, so the question has to go on from the child to the windows around it.
    new wxPanel(control, wxID_ANY, {0, 0}, {100, 40});
    moveMouse(*control, {10, 10});
    EXPECT_TRUE(shows("<!--html--><b>Bold</b>"));
    keepPicture(*frame, "tool_tip_html");
}

TEST_F(ToolTips, BeginWithWhatIsCutOff) {
    control->Bind(EVT_TOOL_TIP_QUERY, [](QwxToolTipQueryEvent& event) { event.cutText = "a < b"; });
    moveMouse(*control, {10, 10});
    EXPECT_TRUE(shows("a < b"));
    // Plain texts are joined by an empty line. If the tip is HTML, the cut text is escaped and the
    // whole becomes HTML, so "a < b" turns into "a &lt; b".
    for (const auto& [tip, whole] :
         {std::pair("Help", "a < b\n\nHelp"),
          {"<!--html--><b>Help</b>", "<!--html-->a &lt; b<br/><br/><!--html--><b>Help</b>"}}) {
        control->SetToolTip(quor::String(tip));
        // Leaving the control ends the old tip, so that the next one is made from the new text.
        moveMouse(*panel, {5, 5});
        moveMouse(*control, {10, 10});
        EXPECT_TRUE(shows(whole)) << tip;
    }
}

TEST_F(ToolTips, ComeOverDisabledControls) {
    auto* button = new wxButton(panel, wxID_ANY, quor::String("Send"), {50, 150}, {100, 40});
    button->SetToolTip(quor::String("No display is connected"));
    button->Disable();
    settle();
    // GTK gives disabled widgets no mouse events, so the tip cannot depend on those of the button.
    moveMouse(*button, {10, 10});
    EXPECT_TRUE(shows("No display is connected"));
}

TEST_F(ToolTips, ArePagesInTheThemesColours) {
    const auto page = qwx::toolTipPage("body").toUtf8();
    EXPECT_TRUE(page.starts_with("<html><body bgcolor=\"#")) << page;
    EXPECT_TRUE(page.ends_with("\">\nbody\n</body>\n</html>\n")) << page;
}

} // namespace
