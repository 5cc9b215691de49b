/*
 * Drives the graphic pickers, their selection and resize dialogs and the property editors that
 * embed them with simulated mouse, keyboard and GTK input, then checks the setup, its undo steps
 * and the names the pickers emit. A modal dialog blocks the call that opens it, so a test first
 * queues a handler with `inNextDialog` and only then triggers the dialog. The handler runs inside
 * that call, and the expectations after it see the finished result. Pickers made by `place` append
 * to `picked` on every `changed` signal, which lets a test tell a silent update from an announced
 * one.
 */
#include "graphics/bitmaps/graphic_picker.h"

#include <csignal>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "framework/models/settings.h"
#include "framework/services/message_suppression.h"
#include "graphics/bitmaps/graphic_picker_dialog.h"
#include "graphics/bitmaps/graphic_properties.h"
#include "graphics/bitmaps/graphic_resize_dialog.h"
#include "graphics/bitmaps/graphic_setup.h"
#include "graphics/bitmaps/image_file_dialogs.h"
#include "platform/loose_thread.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/reflow_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/inputs/zoomed_bitmap_view.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_form.h"
#include "widgets/properties/property_grid.h"
#include "widgets/windows/app.h"

using quor::ColourRgba;
using quor::GuardedPtr;
using quor::RCPtr;

namespace {

// The bases supply the frame, the input helpers and the setup with its models. Widgets that a test
// puts into the frame refer to all of these, so they have to be gone before the bases are
// destroyed.
class GraphicPickers : public ModalDialogTest, protected GraphicSetup {
  protected:
    // The windows go first because the handlers connected in `place` capture `this` and write to
    // `picked`, which is destroyed only after this body. The theme belongs to the whole
    // application, so it is reset here, where an ASSERT that leaves a test early cannot skip it.
    ~GraphicPickers() override {
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // The frame owns the picker, so the returned reference is valid until `DestroyChildren`. The
    // sizer is made for the first picker only, and later ones are stacked below it. A cleared
    // picker emits a source with an empty name, which is recorded as "" rather than left out.
    template <class Picker>
    Picker& place(GraphicSourceModel* list = nullptr) {
        auto* const picker = new Picker(frame);
        if (!frame->GetSizer()) frame->SetSizer(qwx::SizerChain::vertical().build());
        frame->GetSizer()->Add(picker, 0, wxEXPAND | wxALL, 5);
        picker->attach(setup, list);
        picker->changed.connect(
            [this](const GuardedPtr<GraphicSource>& source) { picked.push_back(source->name().toUtf8()); });
        settle();
        return *picker;
    }
    // Searches depth first and does not descend into a child that is itself a button. A match from
    // a deeper level passes the tooltip test a second time on its way up. The result is null if no
    // tooltip matches, and callers dereference it at once, so a tip has to be spelled exactly as
    // the widget has it.
    static qwx::Button* button(const wxWindow& parent, const quor::String& tip) {
        for (wxWindow* const child : parent.GetChildren()) {
            auto* found = dynamic_cast<qwx::Button*>(child);
            if (!found) found = button(*child, tip);
            if (found && found->GetToolTipText() == tip) return found;
        }
        return nullptr;
    }
    // The dialog prefixes the names of its controls with its own, so "scaleX" is looked up as
    // "GraphicResizeDialog/scaleX". A control of another type than requested makes the reference
    // cast throw std::bad_cast.
    template <class Control>
    static Control& named(wxDialog& dialog, const std::string& name) {
        return dynamic_cast<Control&>(*dialog.FindWindow(quor::String("GraphicResizeDialog/" + name)));
    }
    static std::string shownName(const wxWindow& picker) {
        return findIn<qwx::TextEdit>(picker)->text().toUtf8();
    }
    // Looks at row 0 only. The point is meant for clicks on the grid's viewport, not on the grid
    // window around it.
    static wxPoint middleOf(const qwx::AbstractGrid& grid, int column) {
        const wxRect cell = grid.cellClientRect(0, column);
        return cell.GetPosition() + cell.GetSize() / 2;
    }
    // Clicks 10 pixels from the left edge instead of in the middle, so the spot does not move with
    // the width of the control: a box 20 pixels high is hit at (10, 10) however wide it is.
    void tick(const wxWindow& box) { click(box, {10, box.GetSize().y / 2}); }
    // Only queues the choice, so call it before the action that opens the dialog. The double click
    // both selects the cell in row 0 and accepts the dialog.
    void chooseInNextDialog(int column) {
        inNextDialog([this, column](wxDialog& dialog) {
            const auto& grid = *findIn<qwx::ReflowGrid>(dialog);
            // A reflow grid has its columns only after layout. Asking for the cell earlier would
            // give a rectangle for a column that does not exist yet.
            EXPECT_TRUE(runUntil([&] { return grid.columnCount() > column; })); // once the grid is laid out
            doubleClick(grid.viewport(), middleOf(grid, column));
        });
    }

    // Names in the order of the signals; tests compare the whole list, so an extra signal fails
    // them too.
    std::vector<std::string> picked;
    const std::shared_ptr<const PropInfo> propertyInfo = std::make_shared<PropInfo>(
        quor::PropertyDescription("graphic", "Graphic"), PropCategory{"Image", "image", {}});
};

// The dialog lists graphics before selectors, so column 0 is a.png, column 1 b.png and column 2
// the selector "Gear". Clearing an empty picker emits nothing. The picker holds the source itself,
// not its name, so it shows a renamed channel at once and falls back to the null source when its
// graphic leaves the setup.
TEST_F(GraphicPickers, ChooseByThumbnailAndFollowTheirSource) {
    addGraphic("C:\\img\\a.png");
    addGraphic("b.png");
    addSelector("Gear");
    auto& picker = place<GraphicPicker>(&inputs);
    click(*button(picker, "Clear"));
    EXPECT_TRUE(picked.empty());

    chooseInNextDialog(2);
    button(picker, "Select Graphic")->press();
    EXPECT_THAT(picked, testing::ElementsAre("Gear"));
    channels.renameChannel(*channels.findByName("Gear"), "Shift");
    EXPECT_EQ(shownName(picker), "Shift");

    // The dialog opens with the current source already chosen. Escape emits nothing: after the
    // Clear below, "" directly follows "Gear" in the list.
    inNextDialog([&](wxDialog& dialog) {
        EXPECT_EQ(dynamic_cast<GraphicPickerDialog&>(dialog).chosen(), picker.source());
        press(WXK_ESCAPE);
    });
    picker.selectGraphic();
    click(*button(picker, "Clear"));
    EXPECT_THAT(picked, testing::ElementsAre("Gear", ""));

    picker.setGraphic(graphics.graphicAt(0));
    EXPECT_EQ(shownName(picker), "a.png");
    graphics.graphicAt(0)->removeFromSetup();
    EXPECT_EQ(shownName(picker), "");
    EXPECT_EQ(picker.source(), nullGraphicSource());
    picker.attach(nullptr);
    EXPECT_FALSE(button(picker, "Open")->IsEnabled());
}

// The fitting graphic is added last, yet it appears in the first cell because the filter starts
// out switched on.
TEST_F(GraphicPickers, OfferGraphicsOfTheRequiredSizeFirst) {
    addGraphic("other.png", {32, 64});
    addGraphic("fits.png", {64, 32});
    auto& picker = place<GraphicPickerLarge>();
    picker.setRequiredSize({64, 32});
    inNextDialog([&](wxDialog& dialog) {
        auto& grid = *findIn<qwx::ReflowGrid>(dialog);
        auto& filter = *findIn<qwx::CheckBox>(dialog);
        wxWindow& ok = *dialog.FindWindow(wxID_OK);
        EXPECT_EQ(quor::String(filter.GetLabel()), "Show 64x32 only");
        EXPECT_EQ(grid.cellText(0, 0), "fits.png");
        // With the filter on there is one entry, so column 1 is empty and a click there leaves
        // nothing to accept.
        click(grid.viewport(), middleOf(grid, 1));
        EXPECT_FALSE(ok.IsEnabled());
        // The selection belongs to the graphic and not to the cell. Once the filter is off,
        // other.png moves into cell 0, but OK still returns fits.png.
        click(grid.viewport(), middleOf(grid, 0));
        tick(filter);
        EXPECT_EQ(grid.cellText(0, 0), "other.png");
        click(ok);
    });
    picker.selectGraphic();
    EXPECT_THAT(picked, testing::ElementsAre("fits.png"));
}

// A picture of exactly the screen's size is loaded without the resize dialog.
TEST_F(GraphicPickers, OpenAndReloadFiles) {
    auto& picker = place<GraphicPicker>();
    const wxSize screen(setup->getDisplayType().width, setup->getDisplayType().height);
    const quor::String path = writePicture("full.png", screen);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { picker.loadFile(path); }));
    // Setting a source from code emits nothing, as the list below has one entry for each load and
    // none for this call. The second load finds the graphic in the setup and picks it without
    // changing the setup.
    picker.setSource(nullptr);
    EXPECT_TRUE(changesNothing(*setup, [&] { picker.loadFile(path); }));
    EXPECT_THAT(picked, testing::ElementsAre("full.png", "full.png"));

    // Overwrites the file under the same path. Reload then replaces the picture inside the
    // existing graphic and emits no signal, so the count further down is 3: two loads and one
    // Open.
    writePicture("full.png", {5, 5});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*button(picker, "Reload")); }));
    EXPECT_EQ(graphics.graphicAt(0)->size(), wxSize(5, 5));

    inNextNativeDialog([&](GtkDialog* dialog) {
        auto* const open = gtk_dialog_get_widget_for_response(dialog, GTK_RESPONSE_ACCEPT);
        // GTK fills its file chooser asynchronously. Pressing the button before the proposed file
        // is selected and the button is enabled would do nothing. The file name is allocated by
        // GLib, may be null while the folder is loading, and has to be released with `g_free`.
        EXPECT_TRUE(runUntil([&] {
            const std::unique_ptr<char, void (*)(void*)> name(
                gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(dialog)), g_free);
            return name && path == name.get() && gtk_widget_get_sensitive(open);
        }));
        gtk_button_clicked(GTK_BUTTON(open));
    });
    button(picker, "Open")->press();
    EXPECT_EQ(picked.size(), 3u);
    EXPECT_EQ(imageStartFolder("C:\\img\\a.png"), folder.path.string());

    // Until the end of the test, messages are kept for `lastMessage` instead of being shown, since
    // no handler is queued that would close them. Both failures leave the setup and the shown
    // graphic as they were.
    const quor::MessageSuppression quiet;
    quor::deleteFile(path);
    EXPECT_TRUE(changesNothing(*setup, [&] { picker.reload(); }));
    EXPECT_EQ(quor::MessageSuppression::lastMessage(), "Source file could not be found: " + path);
    EXPECT_TRUE(changesNothing(*setup, [&] { picker.loadFile(pathOf("no.png")); }));
    EXPECT_THAT(quor::MessageSuppression::lastMessage().toUtf8(), testing::HasSubstr("Failed to load image"));
    EXPECT_EQ(shownName(picker), "full.png");
}

// A graphic is matched by its path, and the contents of the file decide whether anything changes.
// Red 40 adds the graphic, 50 and 60 replace its picture in one undo step each, and a second load
// of the same bytes changes nothing, so there is one row throughout.
TEST_F(GraphicPickers, ReadAFileAgainThatTheSetupHas) {
    auto& picker = place<GraphicPicker>();
    quor::String path;
    for (const unsigned char red : {40, 50, 60}) {
        path = writePicture("team.png", {20, 10}, {red, 0, 0});
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { picker.loadFile(path); }));
        EXPECT_TRUE(changesNothing(*setup, [&] { picker.loadFile(path); }));
        ASSERT_EQ(graphics.rowCount(), 1);
        EXPECT_EQ(pixelOf(graphics.graphicAt(0)->image(), 0, 0), (ColourRgba{red, 0, 0}));
    }
    // The same applies to a picture that was resized to fit the screen.
    const wxSize screen(setup->getDisplayType().width, setup->getDisplayType().height);
    const quor::String wide = writePicture("wide.png", screen * 2, {70, 0, 0});
    // Only the first load has a handler queued. The second one has to repeat the accepted resizing
    // without asking, and still take the new red of 80 from the file.
    inNextDialog([&](wxDialog& dialog) { click(*dialog.FindWindow(wxID_OK)); });
    picker.loadFile(wide);
    writePicture("wide.png", screen * 2, {80, 0, 0});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { picker.loadFile(wide); }));
    ASSERT_EQ(graphics.rowCount(), 2);
    EXPECT_EQ(graphics.graphicAt(1)->size(), screen);
    EXPECT_EQ(pixelOf(graphics.graphicAt(1)->image(), 20, 20).red, 80);
}

// One pixel too many in width is enough to bring up the dialog, and Escape there adds no graphic.
TEST_F(GraphicPickers, ResizeWhatIsLargerThanTheScreen) {
    auto& picker = place<GraphicPicker>();
    const wxSize screen(setup->getDisplayType().width, setup->getDisplayType().height);
    const quor::String path = writePicture("wide.png", {screen.x + 1, 20});
    inNextDialog([&](wxDialog&) { press(WXK_ESCAPE); });
    EXPECT_TRUE(changesNothing(*setup, [&] { picker.loadFile(path); }));

    inNextDialog([&](wxDialog& dialog) {
        auto& scaleX = named<qwx::SpinBoxDouble>(dialog, "scaleX");
        // The scales are locked while the picture is fitted automatically, so `autoFit` has to be
        // ticked off before anything can be typed.
        EXPECT_FALSE(scaleX.IsEnabled());
        tick(named<wxWindow>(dialog, "autoFit"));
        tick(named<wxWindow>(dialog, "backgroundTransparent"));
        typeOver(*findIn<qwx::TextEdit>(scaleX), "3");
        // Leaving the field commits the number. The aspect ratio is kept, so the vertical scale
        // follows to 3.
        press(WXK_TAB);
        EXPECT_EQ(named<qwx::SpinBoxDouble>(dialog, "scaleY").value(), 3);
        const auto& preview = named<qwx::ZoomedBitmapView>(dialog, "previewWindow");
        // The preview is drawn after the input, so the test waits for it. The picture is 20 pixels
        // high and 60 after scaling by 3, which puts row 50 inside it and row 80, tested below, in
        // the background.
        EXPECT_TRUE(runUntil([&] {
            return preview.bitmap().IsOk() && preview.bitmap().ConvertToImage().GetRed(9, 50) == 200;
        }));
        click(*dialog.FindWindow(wxID_OK));
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { picker.loadFile(path); }));
    ASSERT_EQ(picked.size(), 1u);
    const wxImage image = graphics.graphicAt(0)->image();
    EXPECT_EQ(image.GetSize(), screen);
    EXPECT_EQ(pixelOf(image, 9, 50), (quor::ColourRgba{200, 0, 0}));
    EXPECT_EQ(pixelOf(image, 9, 80), quor::ColourRgba());
}

// Giving up must return control while the worker is still blocked in opening the file, and a
// result that arrives later must not reach the setup.
TEST_F(GraphicPickers, GiveUpAFileAtOnce) {
    shortWork = {};
    auto& picker = place<GraphicPicker>();
    const quor::String path = writePicture("slow.png", {20, 10});
    // Opening the file blocks until the lease ends.
    std::signal(SIGIO, SIG_IGN);
    const int file = open(path.toUtf8().c_str(), O_RDWR);
    ASSERT_EQ(fcntl(file, F_SETLEASE, F_WRLCK), 0);
    inNextDialog([&](wxDialog&) { press(WXK_ESCAPE); });
    EXPECT_TRUE(changesNothing(*setup, [&] { picker.loadFile(path); }));
    // While a lease is being broken, F_GETLEASE reports the type it has to be lowered to. A reader
    // waits for F_RDLCK, so this value proves that `loadFile` returned before the worker got the
    // file.
    EXPECT_EQ(fcntl(file, F_GETLEASE), F_RDLCK) << "the worker still waits, which breaks the lease";
    // Gives up the lease, which lets the blocked open go on. The worker has to end before the row
    // count means anything.
    close(file);
    EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
    EXPECT_EQ(graphics.rowCount(), 0);
}

TEST_F(GraphicPickers, EditThePropertiesOfSeveralGauges) {
    const RCPtr<SetupItem> gauges[] = {addGauge(addGraphic("C:\\x\\a.png")),
                                       addGauge(addGraphic("C:\\y\\a.png"))};
    addSelector("Gear");
    SetupUndoTarget undo(*setup);
    Properties first(&undo), second(&undo), nothing;
    std::vector<RCPtr<quor::Property>> properties;
    for (const RCPtr<SetupItem>& gauge : gauges) {
        // The lambdas hold their own reference to the gauge, so the accessor does not depend on
        // the loop variable.
        const auto accessor = quor::functionAccessor(
            [gauge] { return graphicSourceForGauge(gauge); },
            [gauge](const GuardedPtr<GraphicSource>& source) { source->assignTo(*gauge); });
        // The list is empty only in the first round, so the first gauge goes to `first` and the
        // second to `second`.
        properties.push_back(
            (properties.empty() ? first : second)
                .addAccessorProperty(accessor, GraphicSourcePropertyPolicy(*setup), propertyInfo));
    }
    EXPECT_FALSE(properties[0]->equals(*properties[1])); // though the graphics have the same name
    MultiProperties shown;
    shown.showSelection(nothing, std::vector{&first, &second});
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&shown.tree());
    settle();
    auto& picker = *findIn<GraphicPicker>(*form);
    // The gauges have different graphics, so the picker shows no name. Clear and the later choice
    // each reach both gauges within one undo step.
    EXPECT_EQ(shownName(picker), "");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*button(picker, "Clear")); }));
    chooseInNextDialog(2);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { picker.selectGraphic(); }));
    EXPECT_EQ(properties[1]->getStringValue(), "Gear");
    // The form is a child of the frame and outlives the local `shown`, so it lets go of the tree
    // here.
    form->setObject(nullptr);

    // A full path finds exactly its graphic, while a bare name takes the first graphic that has
    // it, here the one in C:\x. Names are case-sensitive: "gear" comes after "Gear" and must clear
    // the source, not leave the earlier one in place.
    const std::pair<const char*, const char*> texts[] = {
        {"C:\\y\\a.png", "C:\\y\\a.png"}, {"a.png", "C:\\x\\a.png"}, {"Gear", "Gear"}, {"gear", ""}};
    for (const auto& [text, source] : texts) {
        properties[0]->setStringValue(text);
        EXPECT_EQ(graphicSourceForGauge(gauges[0])->displayName(), source);
    }
}

// The property reads and writes the local `background` through its accessor, so the test can check
// the variable itself after each edit.
TEST_F(GraphicPickers, EditOneGraphicInAGrid) {
    GuardedPtr<Graphic> background = addGraphic("a.png");
    addGraphic("b.png");
    addSelector("Gear");
    SetupUndoTarget undo(*setup);
    Properties set(&undo);
    const auto property = set.addAccessorProperty(
        quor::functionAccessor([&] { return background; },
                               [&](const GuardedPtr<Graphic>& one) { background = one; }),
        GraphicPropertyPolicy(*setup), propertyInfo);
    auto* const grid = new qwx::PropertyGrid(frame);
    grid->setModel(&set.tree());
    settle();
    grid->setEditorFactory(&set.tree());
    // The property lies below its category, so its row can be edited only once the tree is
    // expanded. The picker is looked up after `editCell` because it is created as the editor of
    // that cell.
    grid->setAllExpanded(true);
    ASSERT_TRUE(grid->editCell(1, 1, true));
    auto& picker = *findIn<GraphicPicker>(*grid);
    settle();
    EXPECT_EQ(shownName(picker), "a.png");
    chooseInNextDialog(1);
    button(picker, "Select Graphic")->press();
    EXPECT_EQ(background->name(), "b.png");
    // The setup does have a source called "Gear", but it is a selector, and this policy yields a
    // null graphic for it.
    EXPECT_FALSE(*GraphicPropertyPolicy(*setup).fromText("Gear"));
    background->removeFromSetup();
    EXPECT_EQ(property->getStringValue(), "");
    EXPECT_TRUE(property->isDefault());
}

// Keeps pictures of the pickers and of both dialogs in each theme for viewing.
TEST_F(GraphicPickers, LookRightInBothThemes) {
    wxImage sky(1000, 400);
    // Paints a gradient from blue to red, one column at a time. x / 4 is at most 249, so both
    // channels stay within a byte.
    for (int x = 0; x < 1000; ++x) sky.SetRGB({x, 0, 1, 400}, x / 4, 120, 255 - x / 4);
    quor::writeFileBytes(pathOf("sky.png"), encodePng(sky));
    for (uint8_t number = 0; number < 7; ++number)
        addGraphic("C:\\img\\warning lamp " + std::to_string(number) + ".png", {40 + 20 * number, 80},
                   {uint8_t(35 * number), 150, 60, uint8_t(255 - 20 * number)});
    addSelector("Gear").setGraphic(0, graphics.graphicAt(0));
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // The theme and its colours are set before the widgets are made, so these are created in
        // the right look.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        const std::string theme = mode == qwx::ThemeMode::Dark ? "_dark" : "_light";
        auto& picker = place<GraphicPicker>(&inputs);
        picker.setSource(inputs.sourceAt(3));
        place<GraphicPicker>().setMultiple();
        place<GraphicPickerLarge>().setSource(inputs.sourceAt(3));
        place<GraphicPickerLarge>();
        keepPicture(*frame, "graphic_pickers" + theme);
        for (const std::string name : {"graphic_picker_dialog", "graphic_resize_dialog"}) {
            inNextDialog([&](wxDialog& dialog) {
                keepPicture(dialog, name + theme);
                press(WXK_ESCAPE);
            });
            name == "graphic_picker_dialog" ? picker.selectGraphic() : picker.loadFile(pathOf("sky.png"));
        }
        // Without this, the second picture would also show the four pickers of the first theme.
        frame->DestroyChildren();
    }
}

} // namespace
