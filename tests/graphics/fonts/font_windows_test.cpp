/*
 * Drives the windows for fonts as a user would, with clicks, keys and answers to dialogs, and
 * checks the resulting font or setup. Controls are found by the last part of their help id.
 * `inFontDialog` runs a test's actions inside the modal font dialog and leaves the result in
 * `chosen`; the selector instead reports each change through `edited`, and the tests apply it to
 * `chosen`. The list of unique fonts follows the current setup, which must therefore be set before
 * and cleared after.
 */
#include <gmock/gmock.h>
#include <gtk/gtk.h>

#include "framework/serial/xml/archive_xml.h"
#include "graphics/fonts/font_location_dialog.h"
#include "graphics/fonts/font_setup.h"
#include "graphics/fonts/gauge_font_dialog.h"
#include "graphics/fonts/gauge_font_selector.h"
#include "graphics/fonts/renamed_font.h"
#include "graphics/fonts/unique_fonts_dialog.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/main_window.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/thrown_message.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

namespace {

// Searches the window itself and then its children, depth first, and returns null if none matches.
// The slash makes the key match a whole part of the id: "Size" does not find "fontSize".
wxWindow* windowWithKey(wxWindow& window, const std::string& key) {
    if (quor::helpIdOf(window).ends_with("/" + key)) return &window;
    for (wxWindow* const child : window.GetChildren())
        if (wxWindow* const found = windowWithKey(*child, key)) return found;
    return nullptr;
}

template <class Control = wxWindow>
Control& controlOf(wxWindow& window, const std::string& key) {
    // A window with this key must exist. If it has another type than `Control`, the cast throws
    // `std::bad_cast`.
    return dynamic_cast<Control&>(*windowWithKey(window, key));
}

// Takes the place of the main window and records the nodes it is asked to show, claiming success
// each time.
struct NodeRecorder final : MainWindow {
    AppPanel* currentPage() const override { return nullptr; }
    bool showNode(const quor::RCPtr<SetupNode>& node) override {
        shown.push_back(node);
        return true;
    }
    void updateActions() override {}

    std::vector<quor::RCPtr<SetupNode>> shown;
};

class FontWindows : public ModalDialogTest, protected FontSetup {
  protected:
    // Vector fonts need a display type that has them; the default of `FontSetup` does not.
    FontWindows() : FontSetup(DISPLAY_JW34) {}
    // The current setup and the theme are global and would leak into the next test. This body runs
    // before the base class releases `setup`, so the setup is no longer current when it goes.
    ~FontWindows() override {
        CurrentSetup::instance().set(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    /// Runs `act` in the font dialog. Returns true if the dialog has ended with OK.
    bool inFontDialog(const GaugeFont& font, const std::function<void(GaugeFontDialog&)>& act) {
        GaugeFontDialog dialog(frame, "Font", font, setup);
        // Must come before `ShowModal`, which returns only when the dialog has ended.
        inNextDialog([&](wxDialog&) { act(dialog); });
        const bool isAccepted = dialog.ShowModal() == wxID_OK;
        // Taken after a cancel too, so `chosen` alone does not tell whether the dialog was
        // accepted.
        chosen = dialog.font();
        return isAccepted;
    }
    void clickRow(qwx::AbstractModelGrid& grid, int row) {
        // The click goes to the middle of the first cell, in the coordinates of the grid's
        // viewport.
        const wxRect cell = grid.cellClientRect(row, 0);
        click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    }

    const GaugeFont sans{"Liberation Sans", 18};
    GaugeFont chosen;
};

TEST_F(FontWindows, DialogKeepsValuesBeyondItsRangesAndNegatesOffsets) {
    GaugeFont font = sans;
    font.offsetX = 1500;
    EXPECT_TRUE(inFontDialog(font, [&](GaugeFontDialog& dialog) {
        // The dialog shows offsets with the opposite sign: 1500 becomes -1500, which the field
        // limits to -1000. As nobody edits the field, the font must keep its 1500, while the 3
        // entered for `offsetY` arrives as -3.
        EXPECT_EQ(controlOf<qwx::SpinBox>(dialog, "offsetX").value(), -1000);
        controlOf<qwx::SpinBox>(dialog, "offsetY").setValue(3);
        click(controlOf(dialog, "bold"));
        click(controlOf(dialog, "useClearType"), {8, 8});
        click(controlOf(dialog, "ok"));
    }));
    font.offsetY = -3;
    font.style = GaugeFont::Bold;
    font.useClearType = true;
    EXPECT_EQ(chosen, font);
}

TEST_F(FontWindows, DialogMakesAFontFromNoneByOneClick) {
    EXPECT_TRUE(inFontDialog({}, [&](GaugeFontDialog& dialog) {
        // A click on a face is enough to turn an empty font into a valid one, which gets the size
        // 14.
        clickRow(controlOf<qwx::AbstractModelGrid>(dialog, "facesGrid"), 1);
        click(controlOf(dialog, "optimizeCrop"));
        click(controlOf(dialog, "ok"));
    }));
    EXPECT_EQ(chosen.size, 14);
    EXPECT_GT(chosen.cropY, 0);
}

TEST_F(FontWindows, DialogCarriesTheFaceFromKindToKind) {
    GaugeFont vector = embedded("Liberation Serif", 30);
    vector.offsetY = 2;
    inFontDialog(vector, [&](GaugeFontDialog& dialog) {
        click(controlOf(dialog, "fontTypeBitmap"), {8, 8});
        // The bitmap font takes the family name of the embedded face and keeps the size. Legacy
        // mapping is off, so that 30 remains the em, as it was for the vector font.
        EXPECT_EQ(dialog.font().toString(), quor::String("Liberation Serif,30"));
        EXPECT_FALSE(dialog.font().embedded || dialog.font().useLegacyFontMapping);
        click(controlOf(dialog, "fontTypeVector"), {8, 8});
        // Going back must restore the whole font, including the offset of 2.
        EXPECT_EQ(dialog.font(), vector);
        EXPECT_FALSE(controlOf(dialog, "emulateDisplay").IsShown());
        dialog.setFont(sans);
        dialog.accept();
    });
    EXPECT_EQ(chosen, sans);
}

TEST_F(FontWindows, DialogOffersNoVectorFontsWhereTheDisplayHasNone) {
    // A setup of the default display type. Its vector font is turned into the bitmap font of the
    // same family as soon as the dialog opens.
    FontSetup plain;
    GaugeFontDialog dialog(frame, "Font", plain.embedded("Liberation Serif", 30), plain.setup);
    EXPECT_EQ(dialog.font().name, quor::String("Liberation Serif"));
    EXPECT_FALSE(dialog.font().embedded);
    EXPECT_FALSE(controlOf(dialog, "fontTypeVector").IsShown());
}

TEST_F(FontWindows, DialogEmbedsWithConsentAndErasesEachInAStep) {
    const quor::String file = fileOfFamily("Liberation Mono");
    inFontDialog(sans, [&](GaugeFontDialog& dialog) {
        EXPECT_FALSE(dialog.onDropFontFiles({"notes.txt"}));
        // The answer has to be arranged before the call that asks, because a native dialog blocks
        // until it is answered. A refusal must leave the setup unchanged.
        answerNextNativeDialog(GTK_RESPONSE_NO);
        EXPECT_TRUE(changesNothing(*setup, [&] { dialog.addFontFile(file); }));
        EXPECT_FALSE(dialog.font().embedded);
        answerNextNativeDialog(GTK_RESPONSE_YES);
        dialog.addFontFile(file);
        // The font refers to its embedded file by the name stored in the item, not by the family.
        EXPECT_EQ(embeddedFontItems(*setup).at(0).getString(VID_FONT), dialog.font().name);
        settle();
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(controlOf(dialog, "vectorFaceDelete")); }));
        EXPECT_TRUE(embeddedFontItems(*setup).empty());
        answerNextNativeDialog(GTK_RESPONSE_OK);
        dialog.accept(); // the dialog refuses the erased font
        // Needed to end the dialog, which stays open after the refusal.
        dialog.cancel();
    });
    // The first undo brings the erased font back, the second takes away the embedding.
    for (const size_t count : {1, 0}) {
        history.undo();
        EXPECT_EQ(embeddedFontItems(*setup).size(), count);
    }
}

TEST_F(FontWindows, SelectorCompletesAFaceOverAVectorFontAndOverSeveral) {
    auto* const selector = new GaugeFontSelector(frame, "Font", embedded("Liberation Serif", 1200));
    // `edited` delivers a function that changes a font, not a finished font. Applied to `chosen`,
    // it touches only what the user has edited.
    selector->edited.connect(selector, [&](const GaugeFontSelector::Edit& edit) { edit(chosen); });
    settle();
    auto& face = controlOf<qwx::TextEdit>(*selector, "fontFace");
    const auto enter = [&](const char* text) {
        click(face);
        face.SelectAll();
        type(text);
        press(WXK_RETURN);
        settle();
    };
    enter("liberation mo");
    // The beginning of a name in lower case is completed to the installed family. The vector size
    // of 1200 is beyond the range of bitmap fonts and becomes 999.
    EXPECT_EQ(chosen.toString(), quor::String("Liberation Mono,999"));
    EXPECT_FALSE(chosen.embedded);
    enter("No such font");
    // An unknown name is dropped, and the field returns to the last valid one.
    EXPECT_EQ(face.text(), quor::String("Liberation Mono"));
    click(face);
    face.SelectAll();
    type("liberation serif");
    // Leaving the field must complete the name just as Enter does.
    controlOf(*selector, "fontSize").SetFocus();
    settle();
    EXPECT_EQ(chosen.toString(), quor::String("Liberation Serif,999")) << "in lower case, without Enter";

    // With several fonts selected, an edit must leave the other properties alone: after the click
    // on italic, `chosen` still has the name of `sans`.
    selector->setMultiple();
    enter("liberation se");
    EXPECT_EQ(chosen.toString(), quor::String("Liberation Serif,999"));
    chosen = sans;
    click(controlOf(*selector, "italic"));
    EXPECT_EQ(chosen.name, sans.name);
    EXPECT_EQ(chosen.style, GaugeFont::Italic);
}

TEST_F(FontWindows, SelectorFindsAFontThatIsInstalledMeanwhile) {
    auto* const selector = new GaugeFontSelector(frame, "Font", sans);
    selector->edited.connect(selector, [&](const GaugeFontSelector::Edit& edit) { edit(chosen); });
    settle();
    auto& face = controlOf<qwx::TextEdit>(*selector, "fontFace");
    const auto enter = [&] {
        // The focus goes elsewhere first, so that each attempt enters the face field anew.
        click(controlOf(*selector, "fontSize"));
        click(face);
        face.SelectAll();
        type("racemono");
        press(WXK_RETURN);
        settle();
        return chosen.name == quor::String("Racemono");
    };
    // This first look has to fail, so that the later success can only come from noticing the new
    // file.
    EXPECT_FALSE(enter());

    const std::filesystem::path folder = std::filesystem::path(std::getenv("XDG_DATA_HOME")) / "fonts";
    const std::time_t lastLook = std::time(nullptr); // the times of folders are in whole seconds
    // A folder changed within the same second as the last look would bear the same time, and the
    // change could not be told from it.
    ASSERT_TRUE(runUntil([&] { return std::time(nullptr) > lastLook; }));
    std::filesystem::create_directories(folder);
    const std::string file = renamedFont(folder, "Racemono");
    EXPECT_TRUE(enter());
    EXPECT_EQ(platform::findFont("Racemono", 400, false).value().path, file);
}

TEST_F(FontWindows, SelectorGivesLettersOfAnotherSizeAllTheRoomThatTheyNeed) {
    GaugeFont cropped = sans;
    cropped.offsetY = -3;
    cropped.cropX = cropped.cropY = 20;
    auto* const selector = new GaugeFontSelector(frame, "Font", cropped);
    selector->edited.connect(selector, [&](const GaugeFontSelector::Edit& edit) { edit(chosen); });
    settle();
    const auto isCropped = [&] { return chosen.offsetY != 0 || chosen.cropX != 0 || chosen.cropY != 0; };
    // Each edit changes the extent of the letters: by weight, by size (18 + 30 = 48) or by another
    // face. The old crop and offset would then cut them off, so both must be reset.
    const std::function<void()> edits[] = {
        [&] { click(controlOf(*selector, "bold")); },
        [&] { controlOf<qwx::SpinBox>(*selector, "fontSize").setValue(cropped.size + 30); },
        [&] {
            auto& face = controlOf<qwx::TextEdit>(*selector, "fontFace");
            click(face);
            face.SelectAll();
            type("liberation mono");
            press(WXK_RETURN);
        }};
    for (const auto& edit : edits) {
        // Both the selector and `chosen` start again from the cropped font, so that no edit
        // profits from the reset of the one before.
        selector->setFont(chosen = cropped);
        edit();
        settle();
        EXPECT_FALSE(chosen == cropped);
        EXPECT_FALSE(isCropped()) << chosen.description().toUtf8();
    }
}

TEST_F(FontWindows, DialogGivesLettersOfAnotherSizeAllTheRoomThatTheyNeed) {
    GaugeFont cropped = sans;
    cropped.offsetY = -3;
    cropped.cropX = cropped.cropY = 20;
    const std::function<void(GaugeFontDialog&)> edits[] = {
        [](GaugeFontDialog& dialog) { controlOf<qwx::SpinBox>(dialog, "fontSize").setValue(48); },
        [this](GaugeFontDialog& dialog) { click(controlOf(dialog, "bold")); },
        [this](GaugeFontDialog& dialog) {
            auto& faces = controlOf<qwx::AbstractModelGrid>(dialog, "facesGrid");
            // Clicking the selected row gives the grid the focus, and the key then moves to the
            // face above.
            clickRow(faces, faces.modelSelection().first().row());
            press(WXK_UP);
        }};
    for (const auto& edit : edits) {
        inFontDialog(cropped, [&](GaugeFontDialog& dialog) {
            edit(dialog);
            EXPECT_FALSE(dialog.font() == cropped);
            EXPECT_EQ(dialog.font().offsetY, 0);
            EXPECT_EQ(controlOf<qwx::SpinBox>(dialog, "cropY").value(), 0);
            // A crop entered after the reset belongs to the new letters and must survive `accept`.
            controlOf<qwx::SpinBox>(dialog, "cropY").setValue(30);
            dialog.accept();
        });
        EXPECT_EQ(chosen.cropY, 30);
    }
}

TEST_F(FontWindows, SelectorHasNoStylesForAVectorFont) {
    auto* const selector = new GaugeFontSelector(frame, "Font", sans);
    const auto areStylesOffered = [&](const GaugeFont& font) {
        selector->setFont(font);
        return std::pair(controlOf(*selector, "bold").IsEnabled(),
                         controlOf(*selector, "italic").IsEnabled());
    };
    // The style of a vector font lies in its embedded file, so there is nothing to switch. A
    // bitmap font offers both styles.
    EXPECT_EQ(areStylesOffered(embedded("Liberation Serif", 30)), std::pair(false, false));
    EXPECT_EQ(areStylesOffered({"Race Digital", 30}), std::pair(true, true));
}

TEST_F(FontWindows, UniqueFontsAreCopiedPastedFoundAndDeleted) {
    const SetupItemAdaptor page = addPage(contents, 1);
    const SetupItemAdaptor oil = addWithFont(page, TID_GAUGE, "Oil", sans);
    const SetupItemAdaptor lap = addWithFont(page, TID_GAUGE, "Lap", {"Race Digital", 40});
    auto* const dialog = new UniqueFontsDialog(frame);
    auto& grid = controlOf<qwx::AbstractModelGrid>(*dialog, "fonts");
    // The dialog shows the fonts of the current setup, so its rows appear only after this.
    CurrentSetup::instance().set(setup);
    dialog->Show();
    settle();
    ASSERT_EQ(grid.model()->rowCount(), 2);
    EXPECT_EQ(grid.model()->getText(grid.model()->index(1, 0)), "Race Digital, 40pt");
    keepPicture(*dialog, "unique_fonts");

    clickRow(grid, 0);
    press(WXK_DELETE);
    // Fonts in use cannot be deleted from the list by key; that takes `deleteAssociatedGauges`.
    EXPECT_EQ(grid.model()->rowCount(), 2) << "they are in use";
    click(controlOf(*dialog, "copyButton"));
    // It is not handed to the dialog: being constructed is enough for "find" to reach it.
    NodeRecorder window;
    click(controlOf(*dialog, "findButton"));
    ASSERT_EQ(window.shown.size(), 1u);
    // Compares addresses, since the very node of the first use must be shown and not an equal one.
    EXPECT_EQ(window.shown[0].get(), static_cast<void*>(findFontUses(*setup, sans)[0].item.get()));

    clickRow(grid, 1);
    // The font copied from row 0 replaces that of row 1 in the setup. Lap then has the same font
    // as Oil, and the two rows become one.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog->pasteFont(); }));
    settle();
    EXPECT_EQ(GaugeFont(lap), sans);
    EXPECT_EQ(grid.model()->rowCount(), 1);

    // Arranged before `editFont`, which opens the modal editor and waits for it.
    inNextDialog([&](wxDialog& editor) {
        controlOf<qwx::SpinBox>(editor, "fontSize").setValue(22);
        click(controlOf(editor, "ok"));
    });
    dialog->editFont();
    EXPECT_EQ(GaugeFont(oil).size, 22);

    // Text that does not hold a font is ignored without an error.
    qwx::setClipboardText("something else");
    EXPECT_TRUE(changesNothing(*setup, [&] { dialog->pasteFont(); }));
    GaugeFont missing("race-1a2b3c", 20);
    missing.embedded = true;
    quor::ArchiveXml document(quor::ArchiveMode::Store);
    missing.serialize(document);
    // A font travels on the clipboard as the word "GaugeFont" followed by its XML. This one is
    // well formed but names an embedded file that the setup does not have, so pasting must fail
    // with a message.
    qwx::setClipboardText("GaugeFont" + document.toString());
    EXPECT_EQ(messageThrownBy([&] { dialog->pasteFont(); }),
              "This setup doesn't have the vector font 'race-1a2b3c'");

    // Kept from before the deletion: once its gauge is gone, `showFontUse` must return false
    // instead of showing it.
    const FontUse use = findFontUses(*setup, dialog->selectedFont()).at(0);
    dialog->listAssociatedGauges();
    EXPECT_TRUE(wxWindow::FindWindowByName(L"FontLocationDialog"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog->deleteAssociatedGauges(); }));
    settle();
    EXPECT_EQ(grid.model()->rowCount(), 0);
    EXPECT_FALSE(showFontUse(use));
    CurrentSetup::instance().set(nullptr);
    // The window with the locations closes when its setup is no longer current, but not
    // necessarily at once, hence the waiting.
    EXPECT_TRUE(runUntil([] { return !wxWindow::FindWindowByName(L"FontLocationDialog"); }));
    dialog->Destroy();
}

TEST_F(FontWindows, DialogIsShownInBothThemes) {
    const GaugeFont vector = embedded("Liberation Serif", 24);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // The colours are registered anew after each change of theme and before the dialog is
        // created, so that the picture shows those of the new theme.
        qwx::registerThemeColours();
        const bool isDark = mode == qwx::ThemeMode::Dark;
        // The light picture shows a bitmap font and the dark one a vector font, so two pictures
        // cover both layouts of the dialog.
        inFontDialog(isDark ? vector : sans, [&](GaugeFontDialog& dialog) {
            keepPicture(dialog, isDark ? "font_dialog_dark" : "font_dialog_light");
            dialog.cancel();
        });
    }
}

} // namespace
