/*
 * Checks the JSON documents that tell scripts about the open windows and about the menus, help ids
 * and display types of the program. Each document is parsed again and read by paths, so the tests
 * depend on its structure and not on its spacing. Only the order of the main parts is checked in
 * the raw text. The last test covers how an answer reaches the script: directly or through a file.
 */
#include "app/automation/help_description.h"

#include <wx/menu.h>

#include "app/automation/window_description.h"
#include "app/shell/recent_files_menu.h"
#include "framework/models/variant_json.h"
#include "framework/services/files.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/store/ids.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/windows/app.h"

using quor::String;
using quor::Variant;

namespace {

class Descriptions : public WindowTest {};

Variant parse(const String& document) {
    return quor::parseJsonToVariant(document.toUtf8());
}

/// Returns a value of the document, found by keys and positions in lists.
Variant at(Variant value, std::initializer_list<Variant> path) {
    // A text step is a key of a map, any other step a position in a list: {"windows", 0, "label"}
    // is the label of the first window. The new Variant is complete before it replaces the value
    // that contains its source.
    for (const Variant& step : path)
        value = step.isText() ? Variant(value.map()->at(step.toString()))
                              : Variant(value.list()->at(size_t(step.toInt())));
    return value;
}

} // namespace

TEST_F(Descriptions, WindowsTellWhereTheyAreAndWhatTheyHave) {
    auto* const panel = new wxPanel(frame, 4711, wxPoint(10, 20), wxSize(300, 200));
    // The quotes and the ampersand in the label must be written so that the document can still be
    // parsed.
    auto* const button = new qwx::Button(panel, "&Press \"me\"", 0, 4712);
    quor::AssignHelpId("actions/fileSave", button);
    button->SetSize(5, 6, 70, 30);
    const Variant document = parse(describeWindows(*frame));
    EXPECT_EQ(document.map()->size(), 1u);
    EXPECT_EQ(at(document, {"windows"}).list()->size(), 1u);
    EXPECT_EQ(at(document, {"windows", 0, "label"}), Variant("Test"));
    // One step down per level: the frame, the panel and then the button.
    const Variant inner = at(document, {"windows", 0, "windows", 0, "windows", 0});
    EXPECT_EQ(at(inner, {"id"}), Variant(4712));
    EXPECT_EQ(at(inner, {"type"}), Variant("class qwx::Button"));
    EXPECT_EQ(at(inner, {"helpId"}), Variant("actions/fileSave"));
    // The rectangle is relative to the parent, just as it was set, while "screen" below holds the
    // position on the whole screen.
    EXPECT_EQ(at(inner, {"rect"}), Variant(quor::VariantMap{{"x", 5}, {"y", 6}, {"w", 70}, {"h", 30}}));
    EXPECT_EQ(at(inner, {"screen", "x"}).toInt(), button->GetScreenPosition().x);
    // Keys without content are left out, so a script has to test whether they exist: a button
    // without children has no "windows", a panel without a text no "label".
    EXPECT_FALSE(inner.map()->contains("windows"));
    EXPECT_FALSE(at(document, {"windows", 0, "windows", 0}).map()->contains("label"));
}

TEST_F(Descriptions, MenusHaveNoFilesOfTheUsers) {
    qwx::Action save;
    save.configure(frame, "&Save\tCtrl-S");
    save.setName("actions/fileSave");
    // Allocated with new because the menu bar takes ownership and deletes its menus, including the
    // submenus.
    auto* const menu = new qwx::MenuPopup;
    menu->append(save);
    menu->AppendSeparator();
    menu->appendSubMenu("&More")->appendCheck("Checked", true, [] {});
    auto* const recent = new RecentFilesList;
    // A path like this is private. The submenu may be listed, but without its entries, which the
    // last check of this test confirms.
    recent->append("/home/me/secret", [] {});
    menu->AppendSubMenu(recent, String("Recent Files"));
    wxMenuBar bar;
    bar.Append(menu, String("&File"));

    const Variant document = parse(describeHelp(&bar));
    EXPECT_EQ(at(document, {"menu", 0, "label"}), Variant("&File"));
    EXPECT_EQ(at(document, {"menu", 0, "labelText"}), Variant("File"));
    const Variant items = at(document, {"menu", 0, "items"});
    EXPECT_EQ(at(items, {0, "kind"}), Variant("normal"));
    // The plain text has neither the ampersand nor the shortcut after the tab: "&Save\tCtrl-S"
    // becomes "Save".
    EXPECT_EQ(at(items, {0, "labelText"}), Variant("Save"));
    EXPECT_EQ(at(items, {0, "helpId"}), Variant("actions/fileSave"));
    EXPECT_EQ(at(items, {0, "id"}), Variant(save.id()));
    // Compares the whole map, so a separator has nothing but its kind.
    EXPECT_EQ(at(items, {1}), Variant(quor::VariantMap{{"kind", "separator"}}));
    EXPECT_EQ(at(items, {2, "kind"}), Variant("menu"));
    EXPECT_EQ(at(items, {2, "items", 0, "kind"}), Variant("check"));
    EXPECT_EQ(at(items, {3, "kind"}), Variant("menu"));
    EXPECT_FALSE(at(items, {3}).map()->contains("items"));
}

TEST_F(Descriptions, EveryTypeOfDisplayThatIsOfferedIsTold) {
    const String document = describeHelp(nullptr);
    const std::string text = document.toUtf8();
    // Order matters only in the text itself, so it is checked before parsing: menu, help ids,
    // displays.
    EXPECT_LT(text.find("\"menu\""), text.find("\"helpIds\""));
    EXPECT_LT(text.find("\"helpIds\""), text.find("\"displays\""));
    const Variant parsed = parse(document);
    // Without a menu bar the list is empty but still present.
    EXPECT_TRUE(at(parsed, {"menu"}).list()->empty());
    const Variant list = at(parsed, {"displays"});
    const quor::VariantList& displays = *list.list();
    // Stops the test if the sizes differ, as the loop uses one index for both lists.
    ASSERT_EQ(displays.size(), selectableDisplayTypes().size());
    for (size_t index = 0; index < displays.size(); ++index) {
        EXPECT_EQ(at(displays[index], {"type"}).toInt(), selectableDisplayTypes()[index]);
        EXPECT_FALSE(at(displays[index], {"supportedGaugeTypes"}).list()->empty());
        EXPECT_FALSE(at(displays[index], {"supportedSensorTypes", 0, "name"}).toString().empty());
    }
}

TEST_F(Descriptions, TheManualIsAboutTheFirstTenTypesOfDisplays) {
    // The switch is static and thus applies to the whole process. It is set back right after the
    // description is made, before a check can fail, so that later tests see all types again.
    qwx::App::setTakingScreenshots(true);
    const Variant told = parse(describeHelp(nullptr));
    qwx::App::setTakingScreenshots(false);
    EXPECT_EQ(at(told, {"displays"}).list()->size(), 10u);
    // Position 9 is the last of the ten.
    EXPECT_EQ(at(told, {"displays", 9, "type"}).toInt(), DISPLAY_OVX_P);
}

TEST_F(Descriptions, GoIntoAFileOrTheAnswer) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "windows.json";
    EXPECT_EQ(answerText({}, "é"), "é");
    // With a file the answer itself is empty, so the script doesn't get the text twice.
    EXPECT_EQ(answerText({{"outputFile", path}}, "é"), "");
    EXPECT_EQ(quor::readFileBytes(path), "é");
    // The path goes through windows.json, which is a file and not a folder, so writing must fail,
    // and the script must hear of it.
    EXPECT_THROW(answerText({{"outputFile", path + "/x"}}, "é"), std::exception);
}
