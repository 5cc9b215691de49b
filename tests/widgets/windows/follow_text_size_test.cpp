/*
 * Checks that controls, icons and rows follow a change of the desktop's text size or font while
 * the program runs, and return to their exact former sizes afterwards. The tests change the
 * settings of GTK, wait until the windows have caught up, and compare sizes. These settings hold
 * for the whole process, so the fixture sets them back at the end.
 */
#include "widgets/windows/follow_text_size.h"

#include <gtk/gtk.h>
#include <wx/panel.h>
#include <wx/radiobut.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/statusbr.h>

#include "support/window_test.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/button_edit.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/text_edit.h"

namespace {

class TextSizes : public WindowTest {
  protected:
    ~TextSizes() override {
        setScale(100);
        g_object_set(gtk_settings_get_default(), "gtk-font-name", usualFont.c_str(), nullptr);
    }

    static void setScale(int percent) {
        // GTK wants the resolution in 1024ths of a dot per inch: 200 percent gives 96 * 1024 * 2 =
        // 196608, which is 192 dots per inch.
        g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 96 * 1024 * percent / 100, nullptr);
    }
    // Where the text starts below the upper edge of the field. Two fields of the same height could
    // still differ in this.
    static int textTop(const wxTextCtrl& field) {
        int top = 0;
        gtk_entry_get_layout_offsets(GTK_ENTRY(field.GetHandle()), nullptr, &top);
        return top;
    }
    static std::string fontName() {
        char* name = nullptr;
        g_object_get(gtk_settings_get_default(), "gtk-font-name", &name, nullptr);
        // g_object_get() hands over a string of its own, which has to be freed after copying.
        const std::string copy = name;
        g_free(name);
        return copy;
    }

    // Read before a test changes the font, as the destructor and the tests go back to it.
    const std::string usualFont = fontName();
    wxPanel* const area = new wxPanel(frame);
};

TEST_F(TextSizes, GiveControlsAndIconsTheRoomThatTheyNeed) {
    auto* const text = new wxStaticText(area, wxID_ANY, L"Background");
    area->SetSizer(new wxBoxSizer(wxHORIZONTAL));
    area->GetSizer()->Add(text);
    auto* const icon = new qwx::ImageWidget(area, FindThemedPng("channels"));
    area->GetSizer()->Add(icon);
    // Isn't in the area's sizer and is hidden when the size changes, like a page in the
    // background. It has to catch up when it is shown.
    auto* const otherPage = new wxPanel(area, wxID_ANY, {0, 0}, {500, 100});
    auto* const hidden = new wxStaticText(otherPage, wxID_ANY, L"Background");
    otherPage->SetSizer(new wxBoxSizer(wxHORIZONTAL));
    otherPage->GetSizer()->Add(hidden);
    auto* const choice = new wxRadioButton(otherPage, wxID_ANY, L"Linear");
    otherPage->GetSizer()->Add(choice);
    settle();
    const int choiceBefore = choice->GetSize().x;
    otherPage->Hide();
    const wxStatusBar& status = *frame->CreateStatusBar();
    settle();
    const int before = text->GetSize().x;
    EXPECT_EQ(icon->GetSize(), wxSize(16, 16));
    setScale(200);
    // Text doesn't grow by exactly the factor of the scale, so one and a half times the width is
    // enough.
    EXPECT_TRUE(runUntil([&] { return text->GetSize().x > before * 3 / 2; }));
    EXPECT_EQ(icon->GetSize(), wxSize(32, 32));
    otherPage->Show();
    EXPECT_TRUE(runUntil([&] { return hidden->GetSize().x > before * 3 / 2; }));
    EXPECT_GT(choice->GetSize().x, choiceBefore);
    otherPage->Hide();
    EXPECT_GE(status.GetSize().y, status.GetCharHeight());
    setScale(100);
    // Now the size has to be exactly the former one, so that no rounding adds up over several
    // changes.
    EXPECT_TRUE(runUntil([&] { return text->GetSize().x == before; }));
    EXPECT_EQ(icon->GetSize(), wxSize(16, 16));
    otherPage->Show();
    EXPECT_TRUE(runUntil([&] { return choice->GetSize().x == choiceBefore; }));
}

/// Least sizes were measured once, and so were rows.
TEST_F(TextSizes, ChangeWhatWasMeasuredForThemAndGiveItBack) {
    area->SetSizer(new wxBoxSizer(wxVERTICAL));
    const auto add = [&](auto* window) {
        area->GetSizer()->Add(window);
        return window;
    };
    auto* const page = add(new wxPanel(area));
    const wxString title = L"Speed / Odometer";
    // A least size that the program computed from a text, with room for one more letter. It has to
    // grow with the text, though no control knows where it came from.
    page->SetMinSize({page->GetTextExtent(title + L'X').x, 1});
    auto* const heading = add(new wxStaticText(area, wxID_ANY, title));
    heading->SetFont(heading->GetFont().Bold());
    auto* const field = add(new qwx::TextEdit(area));
    auto* const picker = add(new qwx::ButtonEdit(area, title));
    auto* const choice = add(new qwx::DataBoundComboBox<int>(area));
    choice->appendItem(title, 0);
    // The item came after the control was made, so a best size measured earlier wouldn't include
    // it.
    choice->InvalidateBestSize();
    auto* const grid = add(new qwx::ModelGrid(area));
    settle();
    const auto sizes = [&] {
        // The row height of the grid goes first. A width of 0 stands for one that isn't compared,
        // here and for the field below.
        std::vector<wxSize> all{{0, int(grid->rowAxis().defaultItemSize())}};
        for (const wxWindow* const each : std::initializer_list<wxWindow*>{page, heading, picker, choice})
            all.push_back(each->GetSize());
        all.emplace_back(0, field->GetSize().y);
        return all;
    };
    const std::vector<wxSize> usual = sizes();

    // Measures the texts with the present font, so the same check holds for every scale. A height
    // of 1 is the page's least height, which needn't hold a line.
    const auto hasRoom = [&] {
        const int line = area->GetCharHeight();
        return page->GetSize().x >= page->GetTextExtent(title).x &&
               heading->GetSize().x >= heading->GetTextExtent(title).x &&
               choice->GetSize().x >= choice->GetTextExtent(title).x &&
               std::ranges::all_of(sizes(),
                                   [&](const wxSize& each) { return each.y == 1 || each.y >= line; });
    };
    const int line = area->GetCharHeight();
    setScale(200);
    // The new font has to be in use first. Before that, hasRoom() would be true at once with the
    // old sizes.
    ASSERT_TRUE(runUntil([&] { return area->GetCharHeight() > line * 3 / 2; }));
    EXPECT_TRUE(runUntil(hasRoom));
    auto* const newField = add(new qwx::TextEdit(area));
    area->Layout();
    settle();
    // A field made after the change is the measure for the older one, which has to look as if it
    // had just been created.
    EXPECT_EQ(newField->GetSize().y, field->GetSize().y);
    EXPECT_EQ(textTop(*newField), textTop(*field));
    newField->Destroy();
    setScale(100);
    EXPECT_TRUE(runUntil([&] { return sizes() == usual; }));

    // The same again with a larger font instead of another scale. The usual font has to be well
    // below 20 points for the next wait to end.
    g_object_set(gtk_settings_get_default(), "gtk-font-name", "Sans 20", nullptr);
    ASSERT_TRUE(runUntil([&] { return area->GetCharHeight() > line * 3 / 2; }));
    EXPECT_TRUE(runUntil(hasRoom));
    g_object_set(gtk_settings_get_default(), "gtk-font-name", usualFont.c_str(), nullptr);
    EXPECT_TRUE(runUntil([&] { return sizes() == usual; }));
}

} // namespace
