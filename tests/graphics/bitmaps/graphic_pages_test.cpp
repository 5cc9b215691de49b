/*
 * Checks the pages on which a user manages the images of a setup and the selectors that choose an
 * image by a channel's value. A test fills the setup, opens a page with open() or openSelector(),
 * and then works it with clicks and keys or through the page's own methods. Results are read from
 * the controls and from the setup. Nearly all edits run through isStep(), so they must be undoable
 * as a whole. Modal dialogs are answered by a function that has to be registered before the action
 * that opens them.
 */
#include <fstream>
#include <random>

#include <gmock/gmock.h>

#include "framework/services/message_suppression.h"
#include "graphics/bitmaps/graphic_bitmap_panel.h"
#include "graphics/bitmaps/graphic_details.h"
#include "graphics/bitmaps/graphic_export.h"
#include "graphics/bitmaps/graphic_picker.h"
#include "graphics/bitmaps/graphic_picker_dialog.h"
#include "graphics/bitmaps/graphic_selector_editor.h"
#include "graphics/bitmaps/graphic_selector_panel.h"
#include "graphics/bitmaps/graphic_setup.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/setup_pages.h"
#include "setup/pickers/channel_list_panel.h"
#include "setup/pickers/channel_picker.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

using quor::GuardedPtr;
using Place = GraphicSelectorModel::Place;

namespace {

// Joins a window for the pages with a setup full of graphics. Controls are found by their help id,
// so the tests don't depend on the layout.
class GraphicPages : public ModalDialogTest, protected GraphicSetup {
  protected:
    GraphicPages() { frame->SetClientSize(950, 750); }
    // The pages must go first. Members of GraphicSetup are destroyed before those of
    // ModalDialogTest, so a page left in the frame would outlive the setup that it shows.
    ~GraphicPages() override {
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // Replaces the page in the frame by a new one, so references to controls of an earlier page
    // end here. Merely showing a setup must not change it, which is checked each time, with the
    // pending events included.
    template <class Page>
    Page& open() {
        frame->DestroyChildren();
        auto* const page = new Page(frame);
        page->SetSize(frame->GetClientSize());
        EXPECT_TRUE(changesNothing(*setup, [&] {
            page->setSetup(setup);
            settle();
        }));
        // The controls of a selector carry the ids of the editor, even when the panel around it
        // was opened.
        group = std::is_same_v<Page, GraphicBitmapPanel> ? "GraphicBitmapPanel/" : "GraphicSelectorEditor/";
        return *page;
    }
    // Tests the window itself before its children and returns the first match, or null.
    static wxWindow* withHelp(wxWindow& window, const std::string& key) {
        if (quor::helpIdOf(window) == key) return &window;
        for (wxWindow* const child : window.GetChildren())
            if (wxWindow* const found = withHelp(*child, key)) return found;
        return nullptr;
    }
    // The key is given without its group, so a page must have been opened before, and the control
    // must be on it. A control of another type than Window throws std::bad_cast.
    template <class Window = wxWindow>
    Window& control(const std::string& key) {
        return dynamic_cast<Window&>(*withHelp(*frame, group + key));
    }
    std::string text(const std::string& key) { return control<qwx::TextEdit>(key).GetValue().utf8_string(); }
    qwx::AbstractModelGrid& grid() {
        return control<qwx::AbstractModelGrid>(group == "GraphicBitmapPanel/" ? "graphicList" : "grid");
    }
    // Clicks the middle of the cell. Modifiers extend the selection as they do for a user.
    void clickCell(int row, int column = 0, int modifiers = wxMOD_NONE) {
        const wxRect cell = grid().cellClientRect(row, column);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, wxMOUSE_BTN_LEFT, modifiers);
        settle();
    }
    // Events are handled inside the measured edit, so that a change made late still counts as part
    // of the step. They are handled once more afterwards, so that the page is up to date when the
    // test reads it.
    testing::AssertionResult isStep(const std::function<void()>& edit) {
        const auto result = isOneUndoStep(*setup, [&] {
            edit();
            settle();
        });
        settle();
        return result;
    }
    testing::AssertionResult clickIsStep(const std::string& key) {
        return isStep([&] { click(control(key)); });
    }
    // Opens the panel at the given selector. The returned model is the one behind the grid of this
    // new page.
    GraphicSelectorModel& openSelector(const GraphicSourceInput& selector) {
        EXPECT_TRUE(open<GraphicSelectorPanel>().showNode(selector.item()));
        settle();
        return dynamic_cast<GraphicSelectorModel&>(*grid().model());
    }
    // Opens the graphic cell of the row for editing and returns the picker inside it. The row has
    // to be selected first, as a click would do.
    GraphicPickerLarge& pickerOf(int row) {
        grid().setSelection(quor::ModelSelection({row, Place::MainGraphic}));
        return dynamic_cast<GraphicPickerLarge&>(*grid().editCell(row, Place::MainGraphic, true));
    }
    // Joins the cells before the graphic column, each followed by a bar, so an empty cell shows as
    // two bars in a row.
    std::string rowText(int row) {
        std::string cells;
        for (int column = 0; column < Place::MainGraphic; ++column)
            cells += grid().cellText(row, column).toUtf8() + "|";
        return cells;
    }
    // Must be called before the action, because that one does not return until its modal dialog is
    // closed.
    void answerWith(int id) {
        inNextDialog([id](wxDialog& dialog) { dialog.EndModal(id); });
    }

    // Prefix of the help ids on the open page. It is set by open() and used by control() and
    // grid().
    std::string group;
};

TEST_F(GraphicPages, GiveGraphicsTheirRoomBesideLargerTexts) {
    frame->SetClientSize(1400, 750);
    // The font is enlarged before the page exists, so the page is laid out with it. The column
    // must still be wider than 25 characters of the larger font.
    frame->SetFont(frame->GetFont().Scaled(1.5f));
    openSelector(addSelector("Gear"));
    EXPECT_GT(grid().columnWidth(Place::MainGraphic), 25 * grid().GetCharWidth());
    frame->SetFont(wxNullFont);
}

TEST_F(GraphicPages, TellOfTheSelectedGraphics) {
    GraphicSourceInput& gear = addSelector("Gear, top");
    gear.setGraphic(0, addGraphic("C:\\art\\a.png", {8, 6}));
    // The same graphic stands in two entries of one selector, which must be named once in the list
    // of uses.
    gear.setGraphic(1, graphics.graphicAt(0));
    // Gives the second graphic the opposite setting, so that selecting both leaves the check box
    // undetermined.
    addGraphic("b.png")->setDithered(!graphics.graphicAt(0)->isDithered());
    // The pages are added with the higher number first, to show that the uses are listed by number
    // and not by order of creation.
    for (const uint16_t number : {43, 41}) {
        const SetupUndoScope scope(*setup, "Add page");
        const auto page = addItem(TID_SCREEN_PAGES, "Race");
        page->insertValueT<uint16_t>(VID_IDNUM, number);
        graphics.sourceAt(0)->assignTo(*page->appendItem(TID_GAUGE));
    }
    open<GraphicBitmapPanel>();
    EXPECT_FALSE(control("deleteButton").IsEnabled());
    clickCell(1);
    EXPECT_EQ(text("whereUsed"), "[unused]");
    clickCell(0);
    EXPECT_EQ(text("filename") + " " + text("resolution"), "a.png 8 x 6");
    // The name of the selector contains a comma itself, so it is quoted in the list.
    EXPECT_EQ(text("whereUsed"),
              pageName(*setup, 41).toUtf8() + "," + pageName(*setup, 43).toUtf8() + ",\"Gear, top\"");
    // Merging takes at least two graphics. The space at the end of the key is part of the help id,
    // and withHelp() compares exactly.
    EXPECT_FALSE(control("mergeButton ").IsEnabled());
    clickCell(1, 0, wxMOD_CONTROL);
    EXPECT_EQ(text("resolution"), "{Multiple}");
    EXPECT_EQ(text("whereUsed"), "{Multiple}");
    EXPECT_EQ(GraphicDetails::of({graphics.graphicAt(1), graphics.graphicAt(0)}).whereUsed, "{Multiple}");
    EXPECT_FALSE(control("replaceButton").IsEnabled());
    EXPECT_EQ(control<qwx::CheckBox>("dither16bpp").Get3StateValue(), wxCHK_UNDETERMINED);
    // A click on the undetermined box gives both graphics the same setting, in one step.
    EXPECT_TRUE(clickIsStep("dither16bpp"));
    EXPECT_EQ(graphics.graphicAt(0)->isDithered(), graphics.graphicAt(1)->isDithered());
}

TEST_F(GraphicPages, DecodeLargePicturesOnAWorker) {
    // Two ways to be large: random pixels hardly compress and need many bytes, while the plain
    // picture has few bytes but 6 million pixels.
    wxImage photo(800, 600), plain(3000, 2000); // the plain one needs few bytes
    // The fixed seed gives the same picture in each run.
    std::minstd_rand random(1);
    std::generate_n(photo.GetData(), 3 * 800 * 600,
                    [&] { return static_cast<unsigned char>(random() >> 8); });
    graphics.addPicture("photo.png", EncodedPicture(photo));
    graphics.addPicture("plain.png", EncodedPicture(plain));
    setup->saveCopy(pathOf("photo.jw24.qvn"));
    // Opens the saved file as a second setup, whose graphics have to be decoded from the file.
    const std::shared_ptr<::Setup> opened = ::Setup::openPreview(pathOf("photo.jw24.qvn"));
    GraphicModel& shown = opened->part<GraphicModel>();
    int changes = 0;
    shown.changed.connect([&] { ++changes; });
    for (const auto& [name, picture] : {std::pair("photo.png", photo), std::pair("plain.png", plain)}) {
        Graphic& graphic = *shown.findGraphic(name);
        // Signals about the previous picture must not end the wait for this one.
        changes = 0;
        // The first call finds no decoded picture and answers false. The change signal tells that
        // the worker is done, and then the same call answers true.
        EXPECT_FALSE(shown.prepareToDraw(graphic)) << name;
        EXPECT_TRUE(runUntil([&] { return changes > 0; }));
        EXPECT_TRUE(shown.prepareToDraw(graphic));
        EXPECT_EQ(encodePng(graphic.image()), encodePng(picture));
        // The hash after decoding on the worker must equal that of a graphic made directly from
        // the same item.
        EXPECT_EQ(graphic.hash(), Graphic::fromItem(graphic.item())->hash());
    }
}

TEST_F(GraphicPages, MergeAndDelete) {
    const auto first = addGauge(addGraphic("a")), second = addGauge(addGraphic("b"));
    addGraphic("unused");
    open<GraphicBitmapPanel>();
    // The graphic without a gauge goes, which leaves "a" and "b" in rows 0 and 1.
    EXPECT_TRUE(clickIsStep("deleteUnusedButton"));
    ASSERT_EQ(graphics.rowCount(), 2);
    clickCell(0);
    clickCell(1, 0, wxMOD_CONTROL);
    // Picks "b" as the one to keep. The gauge that showed "a" must then show "b" too.
    inNextDialog([this](wxDialog& dialog) {
        dynamic_cast<GraphicPickerDialog&>(dialog).select(graphics.sourceAt(1));
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isStep([&] { control<qwx::Button>("mergeButton ").press(); }));
    ASSERT_EQ(graphics.rowCount(), 1);
    EXPECT_EQ(graphicSourceForGauge(first)->name(), "b");
    EXPECT_EQ(graphicSourceForGauge(second)->name(), "b");
    clickCell(0);
    EXPECT_TRUE(isStep([&] { control<qwx::Button>("deleteButton").press(); }));
    // A gauge whose graphic is deleted gets the null source and does not keep a reference to
    // something gone.
    EXPECT_EQ(graphicSourceForGauge(first), nullGraphicSource());
    EXPECT_EQ(text("whereUsed"), "") << "nothing is selected";
    EXPECT_FALSE(control("deleteUnusedButton").IsEnabled());
}

TEST_F(GraphicPages, UndoLeavesTheSelectedImageSelected) {
    for (const char* const name : {"a", "b", "c"}) addGraphic(name);
    auto& page = open<GraphicBitmapPanel>();
    clickCell(0);
    EXPECT_TRUE(isStep([&] { page.deleteSelection(); }));
    // With "a" deleted, row 1 holds "c". Undo puts "a" back in front, so the selection must move
    // to row 2 to stay on "c". Keeping the row number would silently select "b".
    clickCell(1);
    history.undo();
    settle();
    EXPECT_THAT(grid().modelSelection().rows(), testing::ElementsAre(2));
}

TEST_F(GraphicPages, ImportReadAgainAndReplace) {
    auto& page = open<GraphicBitmapPanel>();
    EXPECT_TRUE(isStep([&] { page.importFile(writePicture("a.png", {4, 4})); }));
    // The same path is read again into the graphic that is already there. The size changes from 4
    // x 4 to 5 x 4, and the count further down is still one.
    EXPECT_TRUE(isStep([&] { page.importFile(writePicture("a.png", {5, 4})); }));
    EXPECT_EQ(text("resolution"), "5 x 4");
    EXPECT_TRUE(isStep([&] { page.replaceByFile(*graphics.graphicAt(0), writePicture("b.png", {6, 4})); }));
    EXPECT_EQ(text("filename"), pathOf("b.png").toUtf8());
    EXPECT_EQ(graphics.rowCount(), 1);
    quor::deleteFile(pathOf("b.png"));
    // One file was never there, and the other is already known to the setup but has just been
    // deleted. Both must throw without leaving a trace.
    for (const char* name : {"a missing one.png", "b.png"})
        EXPECT_TRUE(
            changesNothing(*setup, [&] { EXPECT_THROW(page.importFile(pathOf(name)), quor::Exception); }));
    // A page without a setup has to empty its fields.
    page.setSetup(nullptr);
    EXPECT_EQ(text("filename"), "");
}

TEST_F(GraphicPages, ImportOfSeveralFilesThoseThatHoldPictures) {
    auto& page = open<GraphicBitmapPanel>();
    std::ofstream(pathOf("broken.png").toUtf8()) << "no picture";
    const quor::StringList paths{writePicture("a.png", {4, 4}), pathOf("broken.png"),
                                 writePicture("b.png", {5, 4})};
    // Keeps the message about the broken file, so that it can be read below and does not wait for
    // a user. The files before and after it must still be imported.
    const quor::MessageSuppression quiet;
    page.importFiles(paths);
    EXPECT_EQ(graphics.rowCount(), 2);
    EXPECT_THAT(quor::MessageSuppression::lastMessage().toUtf8(), testing::HasSubstr("broken.png"));
}

TEST_F(GraphicPages, ExportInEachFormat) {
    // The picture is almost opaque, with an alpha of 254, and the next line makes one corner pixel
    // fully transparent.
    wxImage image = plainImage({16, 16}, {200, 40, 0, 254});
    image.SetAlpha(0, 0, 0);
    // The ending selects the format, and "BMP" shows that capitals are accepted.
    for (const std::string ending : {"png", "BMP", "gif", "jpg", "tif"}) {
        SCOPED_TRACE(ending);
        ASSERT_TRUE(saveImageFile(image, pathOf("a." + ending)));
        const wxImage read = loadImageFile(pathOf("a." + ending));
        // JPEG is lossy and a GIF has a palette, so the colours may differ a little.
        EXPECT_NEAR(read.GetRed(8, 8), 200, 5);
        EXPECT_NEAR(read.GetGreen(8, 8), 40, 5);
        if (ending == "png" || ending == "gif") {
            EXPECT_EQ(pixelOf(read, 0, 0).alpha, 0);
        }
    }
    EXPECT_FALSE(saveImageFile(image, pathOf("a.txt")));
    const ExportedGraphic logo(*addGraphic("C:\\a\\logo"));
    // The part after the dot in "logo 1.5" is not a picture format, so ".png" is appended. The
    // folder does not exist, and the full path is reported as failed.
    EXPECT_THAT(exportGraphicToFile(logo, pathOf("nowhere/logo 1.5"), frame).failedPaths,
                testing::ElementsAre(pathOf("nowhere/logo 1.5.png")));
}

TEST_F(GraphicPages, AskBeforeAnExportReplacesAFile) {
    const std::vector<ExportedGraphic> both{ExportedGraphic(*addGraphic("C:\\a\\logo")),
                                            ExportedGraphic(*addGraphic("b.png"))};
    // The dialog appears because logo.png is already in the folder. The final message is caught
    // and returned, and stays empty after a cancel.
    const auto exportAnswering = [&](int id) {
        answerWith(id);
        const GraphicExportResult result = exportGraphicsToFolder(both, folder.path.string(), frame);
        const quor::MessageSuppression quiet;
        showExportResult(result, true);
        return quor::MessageSuppression::lastMessage().toUtf8();
    };
    const quor::String there = writePicture("logo.png", {9, 9});
    EXPECT_EQ(exportAnswering(wxID_CANCEL), "");
    // Cancelling stops the whole export, including the file that had no conflict.
    EXPECT_FALSE(quor::pathExists(pathOf("b.png")));
    // The order matters. The copy "logo (1).png" must not exist yet after Ignore, and once made by
    // Copy it is still there in the round for Replace. Width 9 marks the old file and 4 the
    // exported one.
    for (const int id : {wxID_IGNORE, wxID_COPY, wxID_REPLACE}) {
        EXPECT_EQ(exportAnswering(id), "Export successful");
        EXPECT_EQ(loadImageFile(there).GetWidth(), id == wxID_REPLACE ? 4 : 9);
        EXPECT_EQ(quor::pathExists(pathOf("logo (1).png")), id != wxID_IGNORE);
        // Removes the other file, so that the next round asks about the logo alone and has to
        // write this one again.
        EXPECT_TRUE(quor::deleteFile(pathOf("b.png")));
    }
}

TEST_F(GraphicPages, EditTheEntriesOfASharedSelector) {
    GraphicSourceInput &gear = addSelector("Gear", 3), &twin = addSelector("Twin");
    gear.entryItem(0)->insertValueT<double>(VID_ON_TIME, 2);
    // Lets `twin` share the selector of `gear`. The page is then opened for `twin`.
    setSharedSensor(*twin.item(), *gear.selectorItem());
    openSelector(twin);
    // A dash marks a cell that does not apply. The default entry has no blinking at all, and the
    // entry after it has no times until blinking is switched on.
    EXPECT_EQ(rowText(0), "Default|0|-|-|-|-|");
    EXPECT_EQ(rowText(1), "1|1||-|-|0|");
    // Switching on the blinking fills in 1 for both the on and the off time, in the same step.
    EXPECT_TRUE(isStep([&] { clickCell(1, Place::EnableBlink); }));
    EXPECT_EQ(rowText(1), "1|1||1|1|0|");
    // The times given on the page of `twin` must not turn up in the entry of `gear`.
    EXPECT_EQ(gear.entryItem(1)->getValueOr<double>(VID_ON_TIME, 0), 0);
    for (const Place place : {Place::ChannelValue, Place::OffTime, Place::MaxDuration}) {
        EXPECT_TRUE(isStep([&] {
            clickCell(1, place);
            press(WXK_F2);
            // The number typed tells its column: 10 + 1 for the value, 10 + 4 for the off time and
            // 10 + 5 for the longest duration. A value in the wrong cell would show in the text of
            // the row below.
            type(std::to_string(10 + place));
            press(WXK_RETURN);
        }));
    }
    EXPECT_EQ(rowText(1), "1|11||1|14|15|");
}

TEST_F(GraphicPages, InsertAndDeleteEntries) {
    GraphicSourceInput& gear = addSelector("Gear", 3);
    // Marks the last entry, so that its index shows how the entries move: 2 at first, 3 after the
    // insertion, and 1 after two before it are deleted.
    gear.setGraphic(2, addGraphic("a"));
    openSelector(gear);
    EXPECT_FALSE(control("deleteButton").IsEnabled());
    clickCell(1);
    click(control("insertButton"));
    settle();
    // The new entry comes after the selected one and is selected in its place.
    EXPECT_THAT(grid().modelSelection().rows(), testing::ElementsAre(2));
    EXPECT_TRUE(gear.graphicAt(3));
    // Adds row 1 to the new row 2, so one press of the button deletes both and leaves two of the
    // four entries.
    clickCell(1, 0, wxMOD_CONTROL);
    EXPECT_TRUE(clickIsStep("deleteButton"));
    EXPECT_EQ(control<qwx::SpinBox>("countValue").value(), 2);
    EXPECT_TRUE(gear.graphicAt(1));
    EXPECT_FALSE(control("deleteButton").IsEnabled());

    click(control("insertButton"));
    settle();
    clickCell(1);
    EXPECT_TRUE(isStep([&] { press(WXK_DELETE); }));
    // A selector keeps at least two entries, so the key has to do nothing here, just as the button
    // was disabled above.
    EXPECT_TRUE(changesNothing(*setup, [&] { press(WXK_DELETE); })) << "two remain";
}

TEST_F(GraphicPages, DeleteOnlyTheEntriesThatTheUserHasSelected) {
    GraphicSourceInput& gear = addSelector("Gear", 6);
    openSelector(gear);
    clickCell(1);
    clickCell(2, 0, wxMOD_SHIFT);
    EXPECT_TRUE(isStep([&] { press(WXK_DELETE); }));
    EXPECT_EQ(grid().rowCount(), 4);
    // Two rows were selected, but just the one that took their place is selected now. A second
    // press of the key would therefore not delete two more.
    EXPECT_THAT(grid().modelSelection().rows(), testing::ElementsAre(1)) << "as by the button";

    // In an open cell the Backspace key belongs to the text. It must not reach the grid, where a
    // key can delete the row.
    clickCell(2, Place::ChannelValue);
    type("1");
    press(WXK_BACK);
    settle();
    EXPECT_EQ(grid().rowCount(), 4) << "the key corrects the number";
}

TEST_F(GraphicPages, UndoLeavesTheSelectedEntrySelected) {
    GraphicSourceInput& gear = addSelector("Gear", 4);
    openSelector(gear);
    clickCell(1);
    press(WXK_DELETE);
    settle();
    // After the deletion, row 2 holds the entry that was in row 3. Undo puts a row in before it,
    // and the selection has to go back to 3 with the entry.
    clickCell(2);
    history.undo();
    settle();
    EXPECT_THAT(grid().modelSelection().rows(), testing::ElementsAre(3));
}

TEST_F(GraphicPages, EditASelectorsFields) {
    GraphicSourceInput& gear = addSelector("Gear");
    addSelector("Other");
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    openSelector(gear);
    // The count is raised first, so that entry 3 is sure to exist for the self test below.
    EXPECT_TRUE(isStep([&] { control<qwx::SpinBox>("countValue").setValue(5); }));
    EXPECT_TRUE(isStep([&] { control<qwx::SpinBox>("selfTestIcon").setValue(3); }));
    EXPECT_TRUE(isStep([&] { control<qwx::SpinBoxDouble>("selfTestDelay").setValue(1.5); }));
    EXPECT_TRUE(isStep([&] { control<ChannelPicker>("channelPicker").setChannel(&oil); }));
    // Typing and Return together make one step, not one for each letter.
    EXPECT_TRUE(isStep([&] {
        typeOver(control("nameEdit"), "Cog");
        press(WXK_RETURN);
    }));
    EXPECT_EQ(std::tuple(grid().rowCount(), gear.selfTestIconIndex(), gear.selfTestDelay()),
              std::tuple(5, 3, 1.5));
    EXPECT_EQ(gear.name(), "Cog");
    EXPECT_EQ(control<ChannelPicker>("channelPicker").channel(), &oil);

    auto& list = *findIn<ChannelListPanel>(*frame);
    // With two selectors chosen there is no common name or count to edit, and the grid has no
    // entries to show.
    list.selectChannels({list.model()->getChannel(0), list.model()->getChannel(1)});
    settle();
    EXPECT_EQ(text("nameEdit"), "{Multiple}");
    EXPECT_FALSE(control("countValue").IsEnabled());
    EXPECT_EQ(grid().rowCount(), 0);
}

TEST_F(GraphicPages, OfferToResizeWhatDoesNotFitTheSelector) {
    GraphicSourceInput& gear = addSelector("Gear");
    const GuardedPtr<Graphic> small = addGraphic("small.png"), wide = addGraphic("wide.png", {12, 6});
    GraphicSelectorModel& model = openSelector(gear);
    // While the selector has a single graphic, it can be replaced by one of another size without a
    // question. The wide one, set last, then fixes the size at 12 x 6.
    for (const auto& only : {small, wide}) model.setGraphicOfRow(0, Place::MainGraphic, only, frame);
    answerWith(wxID_CANCEL);
    EXPECT_TRUE(changesNothing(*setup, [&] { model.setGraphicOfRow(1, Place::MainGraphic, small, frame); }));
    // After OK the graphic is fitted to the selector, so the 4 x 4 picture comes in at 12 x 6.
    // Taking it in and resizing it are one step.
    answerWith(wxID_OK);
    EXPECT_TRUE(isStep([&] { model.setGraphicOfRow(1, Place::AltGraphic, small, frame); }));
    ASSERT_TRUE(gear.altGraphicAt(1));
    EXPECT_EQ(gear.altGraphicAt(1)->size(), wxSize(12, 6));

    const quor::String file = writePicture("file.png", {9, 9});
    answerWith(wxID_CANCEL);
    // The file is not in the setup yet, so a refusal must also leave no unused graphic there.
    EXPECT_TRUE(changesNothing(*setup, [&] { pickerOf(1).loadFile(file); })) << "no picture stays behind";
    answerWith(wxID_OK);
    EXPECT_TRUE(isStep([&] { pickerOf(1).loadFile(file); }));
    EXPECT_EQ(gear.graphicAt(1)->size(), wxSize(12, 6));
    const quor::String fitting = writePicture("fitting.png", {12, 6});
    pickerOf(1).loadFile(fitting);
    // The file behind the graphic now has another size under the same name. Loading it again
    // brings up the question, and a cancel must keep the picture read before.
    writePicture("fitting.png", {9, 9});
    answerWith(wxID_CANCEL);
    EXPECT_TRUE(changesNothing(*setup, [&] { pickerOf(1).loadFile(fitting); }))
        << "the cell keeps its picture";

    // The resizing of the other graphics must not have touched the wide one in row 0.
    GraphicPickerLarge& picker = pickerOf(0);
    EXPECT_EQ(picker.source()->name(), "wide.png");
    EXPECT_TRUE(isStep([&] { picker.clear(); }));
    EXPECT_FALSE(gear.graphicAt(0));
}

TEST_F(GraphicPages, ShowInAnOpenCellWhatAMergePutThere) {
    GraphicSourceInput& gear = addSelector("Gear");
    const GuardedPtr<Graphic> lamp = addGraphic("lamp.png"), other = addGraphic("lamp2.png");
    gear.setGraphic(0, other);
    openSelector(gear);
    // The picker is opened before the merge and kept, as the open cell itself has to follow the
    // change and its undo.
    GraphicPickerLarge& picker = pickerOf(0);
    EXPECT_TRUE(isStep([&] { other->mergeInto(*lamp->item()); }));
    EXPECT_EQ(picker.source()->name(), "lamp.png");
    history.undo();
    settle();
    EXPECT_EQ(picker.source()->name(), "lamp2.png");
}

TEST_F(GraphicPages, AreShownInBothThemes) {
    GraphicSourceInput& gear = addSelector("Gear", 3);
    gear.setGraphic(0, addGraphic("neutral.png", {120, 60}, {0, 160, 60}));
    gear.setGraphic(1, addGraphic("first.png", {120, 60}));
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The theme and its colours are set before the pages are created, which take them up as
        // they are built.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        // The page answers false to this node, and yet the file name below shows that its graphic
        // is selected.
        EXPECT_FALSE(open<GraphicBitmapPanel>().showNode(gear.graphicAt(1)->item()));
        settle();
        EXPECT_EQ(text("filename"), "first.png");
        keepPicture(*frame, "images_" + theme);
        openSelector(gear).setAltGraphicsShown(true);
        // Opens the cell, so that the kept picture shows the picker as well as the grid.
        pickerOf(1);
        settle();
        keepPicture(*frame, "image_selectors_" + theme);
    }
}

} // namespace
