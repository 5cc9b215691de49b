#include "gauges/gauge_copy_data.h"

#include <chrono>
#include <csignal>
#include <fstream>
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
#include "setup/panels/current_setup.h"
#include "setup/sensors/colour_gradient.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/notification.h"

namespace {

using quor::RCPtr;

class CopiedGauges : public UiThread, protected SelectionSetup {
  protected:
    static std::string bytesOf(const GaugeCopyData& data) {
        const auto object = data.makeDataObject();
        std::string bytes(object->GetDataSize(GaugeCopyData::format()), 0);
        object->GetDataHere(GaugeCopyData::format(), bytes.data());
        return bytes;
    }
    static bool loads(std::string_view bytes) {
        wxCustomDataObject object(GaugeCopyData::format());
        object.SetData(bytes.size(), bytes.data());
        return GaugeCopyData().loadFromDataObject(object);
    }
    static void addPreset(BoxSetup& open, const char* name, double end) {
        const SetupUndoScope step(*open.setup, "Add preset");
        ColourGradient preset;
        preset.end = end;
        preset.addStop({{1, 2, 3}, 0});
        preset.writePresetItem(open.addItem(TID_COLOUR_GRADIENT, name).get());
    }
    void colourBy(char gauge, ColourGradient::Style style) {
        const SetupUndoScope step(*setup, "Colour");
        ColourGradient gradient;
        gradient.style = style;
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
    /// The program goes on answering meanwhile.
    std::string printedMeanwhile(const std::string& command) {
        std::atomic<bool> isDone = false;
        auto output = std::async(std::launch::async, [&] {
            const std::string text = printedBy(command);
            isDone = true;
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
    GaugeCopyData data({named('B'), outer, named('D')});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { EXPECT_EQ(outlineOf(data.paste(model.root())), "(A(BC))D"); }));
    EXPECT_EQ(lastStep(), "Paste Gauge(s)");
    data.paste(*named('A'));
    EXPECT_EQ(outline(), "(A(A(BC))D(BC))D(A(BC))D");

    // A member leaves its group behind.
    GaugeCopyData(list("C")).paste(model.root());
    model.reload();
    EXPECT_EQ(outline(), "(A(A(BC))D(BC))D(A(BC))DC");
    std::set<quor::Uuid> identities;
    for (const auto& gauge : model.allGauges())
        if (gauge->asGroup()) EXPECT_TRUE(identities.insert(gauge->item()->getUuid()).second);
}

TEST_F(CopiedGauges, AreTriedWithTheValuesOfTheirOriginals) {
    GaugeSetup from, to;
    const auto triedWith = [](const std::shared_ptr<Gauge>& gauge) {
        return findProperty(*gauge, "gauge/inputPreviewValue")->getStringValue();
    };
    GaugeList originals{from.addGauge(GAUGE_VALUE), from.addGauge(GAUGE_ROUND_TACHO)};
    for (const auto& gauge : originals) findProperty(*gauge, "gauge/inputPreviewValue")->setStringValue("7");
    from.addGauge(GAUGE_VT_BAR);
    const auto group = from.model.group(originals);
    for (GaugeSetup* const setup : {&from, &to}) {
        const GaugeList copies =
            GaugeCopyData({group, from.model.root().children().back()}).paste(setup->model.root());
        ASSERT_EQ(copies.size(), 2u);
        for (const auto& member : copies.front()->asGroup()->children()) EXPECT_EQ(triedWith(member), "7");
        EXPECT_FALSE(copies.back()->hasProperties()) << "thousands of gauges are pasted at once";
        setup->history.undo();
        setup->history.redo();
        const auto again = setup->model.root().children().end()[-2];
        for (const auto& member : again->asGroup()->children()) EXPECT_EQ(triedWith(member), "7");
    }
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

    const InputModifierChain copy(model.root().children().back()->item(), RID_CHANNEL);
    ASSERT_EQ(copy.stages().size(), 2u);
    EXPECT_EQ(copy, chain);
    EXPECT_EQ(copy.source(), oil);
    EXPECT_EQ(chain.stages(), stages);
    EXPECT_EQ(info->itemCount(TID_OUTPUT), outputs + 2);
    EXPECT_EQ(info->itemCount(TID_MAX), maxima + 1);
    EXPECT_NE(copy.stages()[0]->getReference(RID_SENSOR), stages[0]->getReference(RID_SENSOR));
    EXPECT_EQ(copy.stages()[1]->getReference(RID_SENSOR), stages[1]->getReference(RID_SENSOR));

    BoxSetup other;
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

    struct Case {
        std::vector<std::pair<const char*, double>> presets;
        const char* taken;
        uint32_t brought;
    };
    for (const Case& each : std::vector<Case>{{{}, "Heat", 1},
                                              {{{"Heat", 120}}, "Heat", 0},
                                              {{{"Heat", 90}}, "Heat (2)", 1},
                                              {{{"Heat", 90}, {"Heat (2)", 5}}, "Heat (3)", 1}}) {
        BoxSetup other;
        other.add(ChannelKind::Scalar, "Oil");
        for (const auto& [name, end] : each.presets) addPreset(other, name, end);
        const uint32_t before = other.info->itemCount(TID_COLOUR_GRADIENT);
        EXPECT_TRUE(isOneUndoStep(*other.setup, [&] { data.paste(other.model.root()); }));
        EXPECT_EQ(other.info->itemCount(TID_COLOUR_GRADIENT), before + each.brought);
        EXPECT_EQ(gradientOf(*other.named('A'))->getString(VID_NAME), each.taken);
        EXPECT_EQ(gradientOf(*other.named('A'))->getValueOr<double>(VID_MAX, 0), 120);
        EXPECT_EQ(gradientOf(*other.named('B')), gradientOf(*other.named('A')));
        EXPECT_EQ(gradientOf(*other.named('C')), other.info->itemAt(TID_COLOUR_GRADIENT, 0));
    }
}

TEST_F(CopiedGauges, TellWhichAlarmsHaveOtherConditionsHere) {
    const auto setLimit = [](const RCPtr<SetupItem>& alarm, double limit) {
        const SetupUndoScope step(alarm->getSetup(), "Set limit");
        alarm->getReference(RID_SENSOR)->itemAt(TID_GROUP, 0)->insertValueT<double>(VID_DOUBLE, limit);
    };
    const auto addAlarm = [&](BoxSetup& open, const char* name, const RCPtr<SetupItem>& input, double limit) {
        const RCPtr<SetupItem> alarm = open.add(ChannelKind::Logic, name).item();
        const SetupUndoScope step(*open.setup, "Set condition");
        alarm->setReference(RID_INPUT, input);
        setLimit(alarm, limit);
        return alarm;
    };
    setInputUnits(*oil, {"C", "temperature"});
    const RCPtr<SetupItem> hot = addAlarm(*this, "Hot", oil, 110), both = addAlarm(*this, "Both", hot, 1);
    for (const auto& [gauge, alarm] : {std::pair('A', hot), {'B', both}}) {
        const SetupUndoScope step(*setup, "Show by alarm");
        InputModifierChain chain(named(gauge)->item(), RID_VISIBILITY_INPUT);
        chain.setSource(alarm);
        chain.addFilter();
    }
    const GaugeCopyData copies(list("AB"));
    const auto told = [&](const BoxSetup& open) { return quor::join(copies.lossesIn(*open.setup), "; "); };

    BoxSetup other;
    EXPECT_EQ(told(other), "") << "its check tells what is missing";
    const RCPtr<SetupItem> otherOil = other.add(ChannelKind::Scalar, "Oil").item();
    setUnitsMode(*otherOil, ChannelUnitsMode::PassThrough);
    setInputUnits(*otherOil, {"F", "temperature"});
    const RCPtr<SetupItem> otherHot = addAlarm(other, "Hot", otherOil, 230);
    addAlarm(other, "Both", otherHot, 1);
    EXPECT_EQ(told(other), "") << "it is the same temperature";
    setLimit(otherHot, 110);
    EXPECT_EQ(told(other),
              "Hot has other conditions in this setup: Box; "
              "Both has other conditions in this setup: Box1");

    BoxSetup plain;
    plain.add(ChannelKind::Scalar, "Hot");
    EXPECT_EQ(told(plain), "Hot is no logic channel in this setup: Box");

    setLimit(hot, 120);
    EXPECT_EQ(told(*this), "") << "they are its own";
}

TEST_F(CopiedGauges, GetBitmapFontsWhereTheDisplayHasNoVectorFonts) {
    BoxSetup wheel(DISPLAY_JW6), same(DISPLAY_JW6);
    const GaugeFont serif = vectorFontOf(embedFont(*wheel.setup, fileOfFamily("Liberation Serif", 700)), 30);
    {
        const SetupUndoScope step(*wheel.setup, "Set fonts");
        const RCPtr<SetupItem> box = wheel.addBox("V")->item();
        for (const RCPtr<SetupItem>& holder : {box, box->appendItem(TID_GROUP)}) serif.writeToItem(*holder);
    }
    GaugeCopyData copies(wheel.list("V"));
    const auto fontsIn = [&](BoxSetup& open) {
        EXPECT_TRUE(isOneUndoStep(*open.setup, [&] { copies.paste(open.model.root()); }));
        const RCPtr<SetupItem> box = open.named('V')->item();
        return std::pair(GaugeFont(*box), GaugeFont(*box->itemAt(TID_GROUP, 0)));
    };
    GaugeFont bitmap("Liberation Serif", 24); // on 640 pixels in place of 800
    bitmap.style = GaugeFont::Bold;
    EXPECT_EQ(fontsIn(*this), std::pair(bitmap, bitmap));
    EXPECT_TRUE(embeddedFontItems(*setup).empty());
    EXPECT_EQ(quor::join(copies.lossesIn(*setup), "; "), "Vector fonts become bitmap fonts: Box");
    EXPECT_EQ(fontsIn(same), std::pair(serif, serif));
    EXPECT_EQ(embeddedFontItems(*same.setup).size(), 1u);
    EXPECT_EQ(quor::join(copies.lossesIn(*same.setup), "; "), "");
}

TEST_F(CopiedGauges, GetTheirPlacesAndSizesBackOnTheirOwnDisplay) {
    BoxSetup wheel(DISPLAY_JW6), same(DISPLAY_JW6);
    const wxRect first(101, 43, 333, 333);
    const auto dial = wheel.addBox("V", first);
    GaugeCopyData({dial}).paste(model.root());
    const auto copy = model.root().children().back();
    EXPECT_LT(copy->size().x, first.width);
    GaugeCopyData({copy}).paste(same.model.root());
    EXPECT_EQ(same.model.root().children().back()->boundingRect(), first);
}

TEST_F(CopiedGauges, LeaveThePageItsOwnNumber) {
    const auto textsOf = [](const GaugeModel& page) {
        std::string texts;
        for (const auto& gauge : page.allGauges()) texts += gauge->item()->getUtf8String(VID_VARSTR) + " ";
        return texts;
    };
    BarePage second(*setup, 2), third(*setup, 3);
    third.page->deleteItems(TID_GAUGE);
    GaugeModel secondModel(second), thirdModel(third);
    for (GaugeModel* const page : {&secondModel, &thirdModel}) page->reload();
    ASSERT_EQ(textsOf(secondModel), "2. ");
    const auto number = secondModel.allGauges().front();
    const auto title = secondModel.createGauge(GAUGE_TEXT, {10, 20, 0, 0});
    title->item()->setUtf8(VID_VARSTR, "Oil");

    GaugeCopyData({number, title}).paste(thirdModel.root());
    EXPECT_EQ(textsOf(thirdModel), "3. Oil ");
    GaugeCopyData({number, title}).paste(thirdModel.root());
    EXPECT_EQ(textsOf(thirdModel), "3. Oil Oil ");
    GaugeCopyData({number}).paste(thirdModel.root());
    EXPECT_EQ(textsOf(thirdModel), "3. Oil Oil 2. ") << "the user wants that text";
}

TEST_F(CopiedGauges, NeverArriveCutOrChanged) {
    const std::string bytes = bytesOf(GaugeCopyData({model.group(list("AB"))}));
    EXPECT_TRUE(loads(bytes));
    Velmora5::Session sound, taken;
    sound.openBytes(bytes);
    int harmless = 0;
    for (size_t place = 0; place < bytes.size(); ++place) {
        std::string changed = bytes;
        changed[place] ^= 0x10;
        if (loads(changed)) {
            // The damage lies beside the gauges, such as in the number of the checksum's value.
            taken.openBytes(changed);
            EXPECT_TRUE(Velmora5::areSubtreesEqual(taken.root(), sound.root())) << "changed at " << place;
            ++harmless;
        }
        EXPECT_FALSE(loads(bytes.substr(0, place))) << "cut at " << place;
    }
    std::printf("%d of %zu changed bytes are harmless, the others refused\n", harmless, bytes.size());
    EXPECT_EQ(messageList().rows().back().message, "Velmora could not deserialize data object");

    const std::vector<char> empty = Velmora5::Session().toBytes();
    EXPECT_FALSE(loads({empty.data(), empty.size()}));
    EXPECT_EQ(messageList().rows().back().message, "Velmora data does not appear to be valid copy data");
}

TEST_F(GaugeClipboard, CopiesMoveAsideOnlyFromTheirOriginals) {
    selection.selectOnly(list("B"));
    selection.copySelected();
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.paste(); }));
    EXPECT_EQ(outline(), "ABBCD");
    EXPECT_EQ(selection.bounds(), wxRect(70, 30, 30, 40));
    history.undo();
    EXPECT_EQ(selection.gauges(), list("B"));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.cutSelected(); }));
    EXPECT_EQ(lastStep(), "Delete Gauge");
    selection.paste();
    EXPECT_EQ(outline(), "ACDB");
    EXPECT_EQ(selection.bounds(), wxRect(60, 20, 30, 40));

    selection.beginDrag().moveBy({0, 9999});
    const wxPoint atEdge = selection.bounds().GetPosition();
    selection.drag().gridSize = 20;
    selection.copySelected();
    selection.paste();
    EXPECT_EQ(selection.bounds().GetPosition(), atEdge - wxPoint(20, 20));
}

TEST_F(GaugeClipboard, AWholePageStaysInPlaceThoughTheNextOneHasItsNumberToo) {
    {
        const SetupUndoScope step(*setup, "Number");
        addBox("1", {700, 440, 20, 20}, GAUGE_TEXT)->item()->setUtf8(VID_VARSTR, "1.");
    }
    selection.selectOnly(list("B1"));
    selection.copySelected();
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    selection.selectOnly(list("B"));
    selection.deleteSelected();
    selection.paste();
    EXPECT_EQ(outline(), "ACD1B") << "the page has a number";
    EXPECT_EQ(named('B')->position(), wxPoint(60, 20));
}

TEST_F(GaugeClipboard, CopiesStandInFrontOfAllOriginalsAndCoverOneAnotherAsThoseDo) {
    selection.selectOnly(list("CA"));
    selection.copySelected();
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    selection.paste();
    EXPECT_EQ(outline(), "ABCACD");
    EXPECT_EQ(selected(), "AC");
}

TEST_F(GaugeClipboard, EachFurtherCopyHasAPlaceOfItsOwn) {
    selection.selectOnly(list("B"));
    selection.copySelected();
    for (int left = 70; left <= 90; left += 10) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { selection.paste(); }));
        EXPECT_EQ(selection.bounds(), wxRect(left, left - 40, 30, 40));
    }

    // From the corner of the page they go back, and on beyond the original.
    selection.selectOnly(list("D"));
    selection.beginDrag().moveBy({9999, 9999});
    selection.drag().moveBy({-10, -10});
    const wxPoint original = selection.bounds().GetPosition();
    selection.copySelected();
    for (const int way : {10, -10, -20}) {
        selection.paste();
        EXPECT_EQ(selection.bounds().GetPosition(), original + wxPoint(way, way));
    }
}

TEST_F(GaugeClipboard, TellsWhatTheGaugesCantDoOnThisDisplay) {
    auto& notices = qwx::NotificationController::instance();
    const auto notice = [&] { return notices.find("PasteLosses"); };
    BoxSetup wheel(DISPLAY_JW6);
    const auto alarm = wheel.addBox("A"), plain = wheel.addBox("B");
    UnifiedChannel& hot = wheel.add(ChannelKind::Scalar, "Hot");
    for (const uint16_t input : {RID_VISIBILITY_INPUT, RID_WARNING_1_SOURCE, RID_WARNING_3_SOURCE})
        alarm->setInput(input, &hot);
    ASSERT_TRUE(GaugeCopyData({alarm, plain}).copyToClipboard());
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));

    selection.paste();
    ASSERT_TRUE(notice());
    EXPECT_EQ(notice()->html,
              "Gauge Visibility Input can't be converted: Box<br/>"
              "Gauge Warnings can't be converted: Box");
    history.undo();
    EXPECT_TRUE(runUntil([&] { return !notice(); })) << "they are gone";

    selection.paste();
    EXPECT_TRUE(notice());
    CurrentSetup::instance().set(wheel.setup);
    EXPECT_FALSE(notice()) << "another setup is open";
    CurrentSetup::instance().set(nullptr);

    wheel.model.gaugeSelection().paste();
    EXPECT_FALSE(notice()) << "that display has all";
}

TEST_F(GaugeClipboard, TextPastesNothingAndARefusedCutKeepsTheGauges) {
    selection.selectOnly(list("B"));
    qwx::setClipboardText("Oil");
    const int messages = messageList().rowCount();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_FALSE(selection.paste());
        const wxClipboardLocker busy;
        EXPECT_THROW(selection.cutSelected(), quor::Exception);
    }));
    EXPECT_EQ(messageList().rowCount(), messages);
}

TEST_F(GaugeClipboard, OtherProgramsReadItFillItAndMayHang) {
    selection.selectOnly({model.group(list("AB")), named('D')});
    selection.copySelected();
    const TemporaryFolder folder;
    const std::string file = (folder.path / "gauges").string();
    const char* const format = "GaugeCopyData-4927AC75E668";
    EXPECT_EQ(printedMeanwhile(std::string("xclip -o -selection clipboard -t ") + format + " | tee " + file +
                               " | " COPIED_GAUGES_CLIENT),
              "Group Box Box1\nBox3\n");

    qwx::setClipboardText("Oil");
    ASSERT_TRUE(runUntil([] { return !GaugeSelection::canPaste(); }));
    const char* const command[] = {"xclip", "-quiet", "-selection", "clipboard",
                                   "-t",    format,   file.c_str(), nullptr};
    pid_t owner = 0;
    ASSERT_EQ(posix_spawnp(&owner, command[0], nullptr, nullptr, const_cast<char* const*>(command), environ),
              0);
    EXPECT_TRUE(runUntil(GaugeSelection::canPaste));
    selection.selectNone();
    selection.paste();
    EXPECT_EQ(outline(), "(AB)CD(AB)D");

    kill(owner, SIGSTOP);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(GaugeSelection::canPaste());
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THROW(selection.paste(), quor::Exception); }));
    EXPECT_THROW(qwx::clipboardText(), quor::Exception);
    kill(owner, SIGCONT);
    EXPECT_TRUE(selection.paste());
    kill(owner, SIGKILL);
    waitpid(owner, nullptr, 0);
}
