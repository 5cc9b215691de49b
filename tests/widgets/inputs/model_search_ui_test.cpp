/*
 * Searches a list of four rows through a text box and checks which rows a hiding proxy still
 * shows. The text goes from the box to the search object, which makes the proxy hide rows; rows()
 * then lists the source rows left, so "02" means the first and the third. open() builds the UI and
 * connects the proxy.
 */
#include "widgets/inputs/model_search_ui.h"

#include <optional>

#include "framework/base/exception.h"
#include "framework/models/model_proxy_hide.h"
#include "framework/models/random_access_model.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

namespace {

using quor::String;

class ModelSearchUIs : public WindowTest {
  protected:
    ModelSearchUIs() {
        channels.rows() = {"Oil pressure", "Oil temperature", "Fuel pressure", "Gear"};
        shown.setSourceModel(&channels);
    }

    void open() {
        panel->SetSizer(search->createUI(panel));
        search->connectHideModel(&shown);
        settle();
    }
    qwx::TextEdit& box() { return dynamic_cast<qwx::TextEdit&>(*panel->GetChildren()[0]); }
    String rows() {
        String text;
        for (int row = 0; row < shown.rowCount(); ++row)
            text += quor::toString(shown.mapToDelegate({row, 0}).row());
        return text;
    }

    qwx::Panel* const panel = new qwx::Panel(frame);
    quor::VectorModel<String> channels;
    quor::ModelProxyHide shown;
    // Comes after the models so that it is destroyed before them, and is optional so that a test
    // can end it early.
    std::optional<qwx::ModelSearchUI> search{std::in_place};
};

TEST_F(ModelSearchUIs, ShowTheRowsWithTheText) {
    open();
    EXPECT_THROW(search->createUI(panel), quor::Exception);
    // A * stands for any characters, a ? for one, and a ; separates alternatives: "oil*t" needs a
    // t after oil, which "Oil pressure" lacks.
    const struct {
        const char* text;
        const char* rows;
    } cases[] = {{"", "0123"},  {"PRESS", "02"}, {"oil*t", "1"}, {"gear;temp", "13"},
                 {";", "0123"}, {"*", "0123"},   {"o?l ", "01"}, {"rpm", ""}};
    for (const auto& [text, expected] : cases) {
        box().setText(text);
        EXPECT_EQ(rows(), expected) << text;
    }
    click(*panel->GetChildren()[1]);
    EXPECT_EQ(box().text(), "");
    EXPECT_EQ(rows(), "0123");
    type("gear");
    EXPECT_EQ(rows(), "3");
}

TEST_F(ModelSearchUIs, FilterByARuleOfTheirOwners) {
    open();
    search->customMatch = [](quor::Model*, int row) { return row == 1; };
    // The rule hides nothing yet. With setAlwaysFilter(true) it counts for an empty box too, and a
    // result of true hides the row.
    EXPECT_EQ(rows(), "0123");
    search->setAlwaysFilter(true);
    EXPECT_EQ(rows(), "023");
    search.reset();
    EXPECT_EQ(rows(), "0123");
}

TEST_F(ModelSearchUIs, BringTheLastSearchBack) {
    String last = "gear";
    search->externalText = &last;
    open();
    EXPECT_EQ(rows(), "3");
    search->focusSearchTextLater();
    runPosted();
    // Replaces "gear" instead of adding to it, as the posted focus selects the text.
    type("fuel");
    EXPECT_EQ(last, "fuel");
    EXPECT_EQ(rows(), "2");
}

} // namespace
