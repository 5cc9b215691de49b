/*
 * Checks copying and pasting of gauges, within one setup, into another and through the desktop's
 * clipboard. CopiedGauges works on GaugeCopyData directly: the copied gauges bring along or find
 * again the channels, filters, gradients and fonts they refer to, and damaged bytes are refused.
 * GaugeClipboard goes through GaugeSelection and the real clipboard, so its tests have to let
 * events run before a copy can be pasted. Gauges are identified by one-letter names, and outlines
 * show the resulting order and nesting.
 */
#include "gauges/gauge_copy_data.h"

#include <chrono>
#include <csignal>
#include <future>

#include <spawn.h>
#include <sys/wait.h>
#include <wx/app.h>
#include <wx/clipbrd.h>

#include "framework/models/message_log.h"
#include "gauges/selection_setup.h"
#include "graphics/fonts/font_setup.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/panels/current_setup.h"
#include "setup/sensors/colour_gradient.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/desktop/clipboard_text.h"

namespace {

using quor::RCPtr;

class CopiedGauges : public UiThread, protected SelectionSetup {
  protected:
    // The object tells its size first, and the buffer must have that size before GetDataHere fills
    // it.
    static std::string bytesOf(const GaugeCopyData& data) {
        const auto object = data.makeDataObject();
        std::string bytes(object->GetDataSize(GaugeCopyData::format()), 0);
        object->GetDataHere(GaugeCopyData::format(), bytes.data());
        return bytes;
    }
    // Wraps the bytes as a clipboard would deliver them and tells whether they are accepted.
    static bool loads(std::string_view bytes) {
        wxCustomDataObject object(GaugeCopyData::format());
        object.SetData(bytes.size(), bytes.data());
        return GaugeCopyData().loadFromDataObject(object);
    }
    static void addPreset(BoxSetup& open, const char* name, double end) {
        const SetupUndoScope step(*open.setup, "Add preset");
        ColourGradient preset;
        // Presets made here differ only in their name and end, so an equal end means an equal
        // gradient.
        preset.end = end;
        preset.addStop({{1, 2, 3}, 0});
        preset.writePresetItem(open.addItem(TID_COLOUR_GRADIENT, name).get());
    }
    void colourBy(char gauge, ColourGradient::Style style) {
        const SetupUndoScope step(*setup, "Colour");
        ColourGradient gradient;
        gradient.style = style;
        // The preset's name is set for each style, but a gradient such as Sunrise doesn't lead to
        // the preset.
        gradient.preset = "Heat";
        InputModifierChain chain(named(gauge)->item(), RID_COLOUR_SOURCE);
        chain.setSource(oil);
        chain.setGradient(gradient);
    }
    static RCPtr<SetupItem> gradientOf(const Gauge& gauge) {
        return InputModifierChain(gauge.item(), RID_COLOUR_SOURCE).gradientStage()->getReference(RID_SENSOR);
    }

    const RCPtr<SetupItem> oil = add(ChannelKind::Scalar, "Oil").item();
};

class GaugeClipboard : public WindowTest, protected SelectionSetup {
  protected:
    /// Returns what a command prints. Meanwhile, the program goes on handling events.
    std::string printedMeanwhile(const std::string& command) {
        // This program owns the clipboard and has to answer the command's request for its content.
        // If it simply waited for the command, each would wait for the other.
        std::atomic<bool> isDone = false;
        auto output = std::async(std::launch::async, [&] {
            const std::string text = printedBy(command);
            isDone = true;
            // Wakes the event loop, so that runUntil looks at isDone again even if no other event
            // arrives.
            wxWakeUpIdle();
            return text;
        });
        EXPECT_TRUE(runUntil([&] { return isDone.load(); }));
        return output.get();
    }
};

} // namespace

TEST_F(CopiedGauges, EachPasteOfAGroupHasItsOwnMembers) {
    const auto inner = model.group(list("BC"));
    const auto outer = model.group({named('A'), inner});
    // B is listed by itself and is also inside outer. It is pasted only once, within its group.
    GaugeCopyData data({named('B'), outer, named('D')});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_EQ(outlineOf(data.paste(model.root())), "(A(BC))D"); }));
    EXPECT_EQ(lastStep(), "Paste Gauge(s)");
    // Pasting at a gauge puts the copies right behind it, inside its group. named finds the
    // original A, as the outline shows.
    data.paste(*named('A'));
    EXPECT_EQ(outline(), "(A(A(BC))D(BC))D(A(BC))D");

    // A copied member doesn't belong to the group of the original.
    GaugeCopyData(list("C")).paste(model.root());
    // Reloads first, so that the outline also proves what was stored in the setup.
    model.reload();
    EXPECT_EQ(outline(), "(A(A(BC))D(BC))D(A(BC))DC");
    // The groups' identifiers must differ between original and copies, or members could not be
    // told to belong to one of them.
    std::set<quor::Uuid> identities;
    for (const auto& gauge : model.allGauges())
        if (gauge->asGroup()) EXPECT_TRUE(identities.insert(gauge->item()->getUuid()).second);
}

TEST_F(CopiedGauges, ReadTheSameChannelThroughFiltersOfTheirOwn) {
    InputModifierChain chain(named('A')->item(), RID_CHANNEL);
    {
        const SetupUndoScope step(*setup, "Filter");
        chain.setSource(oil);
        changeSensorType(*chain.addFilter(), TID_MAX);
        changeSensorType(*chain.addFilter(), TID_TIMEOUT_SSR);
    }
    const auto stages = chain.stages();
    const uint32_t outputs = info->itemCount(TID_OUTPUT), maxima = info->itemCount(TID_MAX);
    GaugeCopyData data(list("A"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { data.paste(model.root()); }));

    // The paste into the root appends, so the copy is the last child.
    const InputModifierChain copy(model.root().children().back()->item(), RID_CHANNEL);
    ASSERT_EQ(copy.stages().size(), 2u);
    // Chains are equal if their content is, even though their stages are different items.
    EXPECT_EQ(copy, chain);
    EXPECT_EQ(copy.source(), oil);
    EXPECT_EQ(chain.stages(), stages);
    // Each of the two stages gets an output of its own. The TID_MAX sensor is copied as well,
    // while the TID_TIMEOUT_SSR sensor is shared with the original.
    EXPECT_EQ(info->itemCount(TID_OUTPUT), outputs + 2);
    EXPECT_EQ(info->itemCount(TID_MAX), maxima + 1);
    EXPECT_NE(copy.stages()[0]->getReference(RID_SENSOR), stages[0]->getReference(RID_SENSOR));
    EXPECT_EQ(copy.stages()[1]->getReference(RID_SENSOR), stages[1]->getReference(RID_SENSOR));

    BoxSetup other;
    // In another setup the source is found by its name, so the copy reads that setup's own
    // channel.
    const auto theirOil = other.add(ChannelKind::Scalar, "Oil").item();
    EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { data.paste(other.model.root()); }));
    const InputModifierChain abroad(other.named('A')->item(), RID_CHANNEL);
    EXPECT_EQ(abroad, chain);
    EXPECT_EQ(abroad.source(), theirOil);
}

TEST_F(CopiedGauges, TakeAnEqualGradientAndBringOneThatDiffers) {
    addPreset(*this, "Heat", 120);
    colourBy('A', ColourGradient::Style::SharedPreset);
    colourBy('B', ColourGradient::Style::SharedPreset);
    colourBy('C', ColourGradient::Style::Sunrise);
    GaugeCopyData data(list("ABC"));

    // Holds the presets the target already has, the name of the one A uses after the paste, and
    // how many gradients the paste adds.
    struct Case {
        std::vector<std::pair<const char*, double>> presets;
        const char* taken;
        uint32_t brought;
    };
    // A preset is reused if its content is equal, even under a numbered name. Otherwise it gets
    // the first free name: with "Heat" at 90 and "Heat (2)" at 5, the one ending at 120 arrives as
    // "Heat (3)".
    for (const Case& each : std::vector<Case>{{{}, "Heat", 1},
                                              {{{"Heat", 120}}, "Heat", 0},
                                              {{{"Heat", 90}}, "Heat (2)", 1},
                                              {{{"Heat", 90}, {"Heat (2)", 5}}, "Heat (3)", 1},
                                              {{{"Heat", 90}, {"Heat (2)", 120}}, "Heat (2)", 0}}) {
        BoxSetup other;
        other.add(ChannelKind::Scalar, "Oil");
        for (const auto& [name, end] : each.presets) addPreset(other, name, end);
        const uint32_t before = other.info->itemCount(TID_COLOUR_GRADIENT);
        EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { data.paste(other.model.root()); }));
        EXPECT_EQ(other.info->itemCount(TID_COLOUR_GRADIENT), before + each.brought);
        EXPECT_EQ(gradientOf(*other.named('A'))->getString(VID_NAME), each.taken);
        EXPECT_EQ(gradientOf(*other.named('A'))->getValueOr<double>(VID_MAX, 0), 120);
        // A and B shared a preset and still do; it isn't brought once for each of them.
        EXPECT_EQ(gradientOf(*other.named('B')), gradientOf(*other.named('A')));
        // C uses the gradient that the target has as its first, so nothing is added for it.
        EXPECT_EQ(gradientOf(*other.named('C')), other.info->itemAt(TID_COLOUR_GRADIENT, 0));
    }
}

TEST_F(CopiedGauges, GetBitmapFontsWhereTheDisplayHasNoVectorFonts) {
    BoxSetup wheel(DISPLAY_JW6), same(DISPLAY_JW6);
    const GaugeFont serif = vectorFontOf(embedFont(*wheel.setup, fileOfFamily("Liberation Serif", 700)), 30);
    {
        const SetupUndoScope step(*wheel.setup, "Set fonts");
        const RCPtr<SetupItem> box = wheel.addBox("V")->item();
        // The font is written to the gauge's item and to one below it, to check that nested items
        // are converted too.
        for (const RCPtr<SetupItem>& holder : {box, box->appendItem(TID_GROUP)}) serif.writeToItem(*holder);
    }
    GaugeCopyData copies(wheel.list("V"));
    const auto fontsIn = [&](BoxSetup& open) {
        EXPECT_TRUE(isOneUndoStep(*open.setup, [&] { copies.paste(open.model.root()); }));
        const RCPtr<SetupItem> box = open.named('V')->item();
        return std::pair(GaugeFont(*box), GaugeFont(*box->itemAt(TID_GROUP, 0)));
    };
    // 30 * 640 / 800 = 24. The weight of 700 turns into the bold style.
    GaugeFont bitmap("Liberation Serif", 24); // scaled from 800 to 640 pixels
    bitmap.style = GaugeFont::Bold;
    EXPECT_EQ(fontsIn(*this), std::pair(bitmap, bitmap));
    // The vector font's file must not come along to a display that can't use it.
    EXPECT_TRUE(embeddedFontItems(*setup).empty());
    EXPECT_EQ(fontsIn(same), std::pair(serif, serif));
    // Both items refer to the font, but it is embedded only once.
    EXPECT_EQ(embeddedFontItems(*same.setup).size(), 1u);
}

TEST_F(CopiedGauges, HaveTheirOwnColourWhereTheDisplayTakesNoneFromAChannel) {
    BoxSetup wheel(DISPLAY_JW6), same(DISPLAY_JW6);
    const RCPtr<SetupItem> text = wheel.addBox("V", {10, 20, 30, 40}, GAUGE_VALUE)->item();
    {
        const SetupUndoScope step(*wheel.setup, "Colour");
        text->insertValueT<uint8_t>(VID_BOOL, 1);
        setReferenceByName(*text, RID_COLOUR_MODE_INPUT, TID_OUTPUT, "Colour");
    }
    GaugeCopyData copies(wheel.list("V"));
    const auto takesColour = [&](BoxSetup& open) {
        copies.paste(open.model.root());
        return open.named('V')->item()->hasReference(RID_COLOUR_MODE_INPUT);
    };
    // Takes the first type without this ability, so that the test doesn't depend on a particular
    // display.
    const auto other = std::ranges::find_if(selectableDisplayTypes(), [](uint16_t type) {
        return !displayTypeInfo(type).hasDirectColourDriveOnTextGauges;
    });
    BoxSetup plain(*other);
    // The reference to the colour channel is dropped for this display but kept where the type is
    // the same.
    EXPECT_FALSE(takesColour(plain));
    EXPECT_TRUE(takesColour(same));
}

TEST_F(CopiedGauges, NeverArriveCutOrChanged) {
    const std::string bytes = bytesOf(GaugeCopyData({model.group(list("AB"))}));
    EXPECT_TRUE(loads(bytes));
    Velmora5::Session sound, taken;
    sound.openBytes(bytes);
    int harmless = 0;
    for (size_t place = 0; place < bytes.size(); ++place) {
        std::string changed = bytes;
        // Flips a single bit at each place in turn. The data must then be refused or still hold
        // the same gauges.
        changed[place] ^= 0x10;
        if (loads(changed)) {
            // The gauges are whole. The damage may be in the checksum's VID, for example.
            taken.openBytes(changed);
            EXPECT_TRUE(Velmora5::areSubtreesEqual(taken.root(), sound.root())) << "changed at " << place;
            ++harmless;
        }
        // This includes place 0, where nothing is left at all.
        EXPECT_FALSE(loads(bytes.substr(0, place))) << "cut at " << place;
    }
    std::printf("%d of %zu changed bytes are harmless, the others refused\n", harmless, bytes.size());
    EXPECT_EQ(messageList().rows().back().message, "Velmora could not deserialize data object");

    SetupItemAdaptor root = sound.root();
    root.deleteValue(VID_INDEX_32);
    root.getItem(TID_COPY_DATA, 0).appendItem(TID_BITMAP_SEL); // without its channel
    const std::vector<char> incomplete = sound.toBytes();
    EXPECT_FALSE(loads({incomplete.data(), incomplete.size()}));
    const std::vector<char> empty = Velmora5::Session().toBytes();
    // An empty store can be read but has no copy data, hence a different message from that for
    // damaged bytes.
    EXPECT_FALSE(loads({empty.data(), empty.size()}));
    EXPECT_EQ(messageList().rows().back().message, "Velmora data does not appear to be valid copy data");
}

TEST_F(GaugeClipboard, CopiesMoveAsideOnlyFromTheirOriginals) {
    selection.selectOnly(list("B"));
    selection.copySelected();
    // The clipboard's new content becomes available only after events have been handled.
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.paste(); }));
    EXPECT_EQ(outline(), "ABBCD");
    // The copy stands 10 further right and down than its original at (60, 20), so that it doesn't
    // hide it.
    EXPECT_EQ(selection.bounds(), wxRect(70, 30, 30, 40));
    // Undoing the paste also selects the original again.
    history.undo();
    EXPECT_EQ(selection.gauges(), list("B"));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.cutSelected(); }));
    EXPECT_EQ(lastStep(), "Delete Gauge");
    // The original is gone after the cut, so the gauge returns to its exact place. With nothing
    // selected, it goes to the end.
    selection.paste();
    EXPECT_EQ(outline(), "ACDB");
    EXPECT_EQ(selection.bounds(), wxRect(60, 20, 30, 40));

    // The move is far too long on purpose and stops at the display's edge.
    selection.beginDrag().moveBy({0, 9999});
    const wxPoint atEdge = selection.bounds().GetPosition();
    selection.drag().gridSize = 20;
    selection.copySelected();
    selection.paste();
    // There is no room further down, so the copy moves up and left instead, by the grid size of
    // 20.
    EXPECT_EQ(selection.bounds().GetPosition(), atEdge - wxPoint(20, 20));
}

TEST_F(GaugeClipboard, CopiesStandInFrontOfAllOriginalsAndCoverOneAnotherAsThoseDo) {
    selection.selectOnly(list("CA"));
    selection.copySelected();
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    selection.paste();
    // The copies follow the last selected original, C, and keep the order of the tree, not that in
    // which they were selected.
    EXPECT_EQ(outline(), "ABCACD");
    EXPECT_EQ(selected(), "AC");
}

TEST_F(GaugeClipboard, CopiesThatShareAPlaceMoveOnce) {
    const auto frame = addBox("F", {200, 100, 30, 40}), fill = addBox("G", {200, 100, 30, 40});
    {
        const SetupUndoScope step(*setup, "Name");
        // With equal names and places, neither can serve to tell the two gauges apart.
        for (const auto& gauge : {frame, fill}) gauge->item()->setUtf8(VID_NAME, "Frame");
    }
    selection.selectOnly({frame, fill});
    selection.copySelected();
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.paste(); }));
        // The size stays 30 x 40 only if both copies move equally. The second paste lands on the
        // first, as copies make way for originals but not for other copies.
        EXPECT_EQ(selection.bounds(), wxRect(210, 110, 30, 40));
    }
}

TEST_F(GaugeClipboard, TextPastesNothingAndARefusedCutKeepsTheGauges) {
    selection.selectOnly(list("B"));
    qwx::setClipboardText("Oil");
    const int messages = messageList().rowCount();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_FALSE(selection.paste());
        // Holds the clipboard until the end of the block, so the cut can't copy. It must throw
        // before it deletes anything.
        const wxClipboardLocker busy;
        EXPECT_THROW(selection.cutSelected(), quor::Exception);
    }));
    // Text in the clipboard is no error: paste returns false and leaves no message.
    EXPECT_EQ(messageList().rowCount(), messages);
}

TEST_F(GaugeClipboard, OtherProgramsReadItFillItAndMayHang) {
    selection.selectOnly({model.group(list("AB")), named('D')});
    selection.copySelected();
    const TemporaryFolder folder;
    const std::string file = (folder.path / "gauges").string();
    // Other programs ask for the data by this name, so changing the format's name would cut them
    // off.
    const char* const format = "GaugeCopyData-4927AC75E668";
    // tee keeps the raw bytes for the second half of the test. The client prints a line for each
    // copied top-level gauge, with a group followed by its members.
    EXPECT_EQ(printedMeanwhile(std::string("xclip -o -selection clipboard -t ") + format + " | tee " + file +
                               " | " COPIED_GAUGES_CLIENT),
              "Group Box Box1\nBox3\n");

    // Replaces the copy, so that canPaste can turn true later only through xclip's offer.
    qwx::setClipboardText("Oil");
    ASSERT_TRUE(runUntil([] { return !GaugeSelection::canPaste(); }));
    // With -quiet, xclip stays in the foreground. Otherwise it would go on as another process, and
    // the signals below would miss the clipboard's owner.
    const char* const command[] = {"xclip", "-quiet", "-selection", "clipboard",
                                   "-t",    format,   file.c_str(), nullptr};
    pid_t owner = 0;
    ASSERT_EQ(posix_spawnp(&owner, command[0], nullptr, nullptr, const_cast<char* const*>(command), environ),
              0);
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    selection.selectNone();
    selection.paste();
    EXPECT_EQ(outline(), "(AB)CD(AB)D");

    // The stopped process still owns the clipboard but no longer answers. canPaste must return
    // quickly all the same, and reading must end in an exception instead of waiting forever.
    kill(owner, SIGSTOP);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(GaugeSelection::canPaste());
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THROW(selection.paste(), quor::Exception); }));
    EXPECT_THROW(qwx::clipboardText(), quor::Exception);
    kill(owner, SIGCONT);
    // The failed attempts must not spoil the next one, once the owner answers again.
    EXPECT_TRUE(selection.paste());
    kill(owner, SIGKILL);
    // Collects the ended process, which would otherwise remain as a zombie until the tests end.
    waitpid(owner, nullptr, 0);
}
