#include "setup/model/setup_check_model.h"

#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using testing::ElementsAre;

namespace {

/// A check that finds what the test tells it to.
template <int number>
class Check final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    std::function<void(SetupCheckModel&)> finding;
    void run() override { finding(model); }
};

class SetupCheckModelTest : public testing::Test, protected OpenSetup {
  protected:
    SetupCheckModel& model = setup->getSetupCheck();

    template <int number>
    void run(std::function<void(SetupCheckModel&)> finding) {
        model.algorithm<Check<number>>().finding = std::move(finding);
        model.runCheck<Check<number>>();
    }
    std::vector<std::string> messages() const {
        std::vector<std::string> texts;
        for (const auto& item : model.rows()) texts.push_back(item->message.toUtf8());
        return texts;
    }
};

const auto nothing = [](SetupCheckModel&) {};

} // namespace

TEST_F(SetupCheckModelTest, OnlyWhatWasMendedOutlivesTheNextRun) {
    run<1>([](SetupCheckModel& list) {
        list.addError("open", {}, false);
        list.addError("open", {}, false);
        list.addWarning("open", {}, false);
        list.addWarning("mended", {}, true);
        list.addInfo("told", {});
    });
    run<2>([](SetupCheckModel& list) { list.addError("other", {}, false); });
    model.addAdhocError("import");
    EXPECT_THAT(messages(), ElementsAre("open", "open", "mended", "told", "other", "import"));
    EXPECT_EQ(model.getText(quor::ModelIndex(1, 0)), "Warning");
    run<1>(nothing);
    EXPECT_THAT(messages(), ElementsAre("mended", "told", "other", "import"));
    model.clear();
    EXPECT_EQ(model.rowCount(), 0);
}

TEST_F(SetupCheckModelTest, ACheckTellsTheSameOfSeveralGauges) {
    std::vector<quor::RCPtr<SetupItem>> places;
    for (int count = 0; count < 3; ++count) places.push_back(info->appendItem(TID_GAUGE));
    int changes = 0;
    model.changed.connect([&] { ++changes; });
    const auto tellOf = [&](size_t count) {
        run<1>([&](SetupCheckModel& list) {
            for (size_t place = 0; place < count; ++place) {
                list.addError("Missing", places[place], false);
                list.addError("Missing", places[place], false);
            }
        });
        changes = 0;
    };
    tellOf(3);
    EXPECT_EQ(model.getText(quor::ModelIndex(0, 1)), "Missing (3)");
    EXPECT_THAT(model.countBySeverity(), ElementsAre(0, 3, 0, 0, 0));
    const SetupCheckItem& told = *model.rows().front();
    EXPECT_EQ(told.placeAfter(nullptr).node, places[0]);
    for (const auto [shown, next] : {std::pair(0, 1), {1, 2}, {2, 0}})
        EXPECT_EQ(told.placeAfter(places[shown].get()).node, places[next]);
    run<1>([&](SetupCheckModel& list) { list.addError("Missing", places[1], false); });
    EXPECT_EQ(model.getText(quor::ModelIndex(0, 1)), "Missing");
    EXPECT_EQ(changes, 1) << "who shows the number has to know";
}

TEST_F(SetupCheckModelTest, WhatWasMendedLeavesAndComesBackWithItsStep) {
    const auto mend = [&](const char* text) {
        const SetupUndoScope scope(*setup, "Edit");
        const quor::RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        run<1>([&](SetupCheckModel& list) { list.addInfo(text, channel); });
    };
    model.setLive(true);
    model.addAdhocInfo("opened");
    for (const char* const text : {"first", "second", "first"}) mend(text);
    EXPECT_THAT(messages(), ElementsAre("opened", "first", "second"));
    history.undo();
    EXPECT_THAT(messages(), ElementsAre("opened", "first", "second"));
    history.moveTo(0);
    EXPECT_THAT(messages(), ElementsAre("opened"));
    history.redo();
    EXPECT_THAT(messages(), ElementsAre("opened", "first"));
    EXPECT_EQ(model.rows().back()->location.node, info->getGroup(TID_OUTPUT)->lastItem());

    mend("third");
    history.undo();
    history.redo();
    EXPECT_THAT(messages(), ElementsAre("opened", "first", "third")) << "the second is never done again";
}

TEST_F(SetupCheckModelTest, ChangesOfOneThingAreToldAsOne) {
    const auto change = [&](const char* from, const char* to) {
        const SetupUndoScope scope(*setup, "Edit");
        info->appendItem(TID_OUTPUT);
        run<1>([&](SetupCheckModel& list) {
            list.addChange(
                [](const quor::String& before, const quor::String& after) { return before + ">" + after; },
                from, to, {});
        });
    };
    model.setLive(true);
    change("bar", "psi");
    change("psi", "kPa");
    EXPECT_THAT(messages(), ElementsAre("bar>kPa"));
    change("kPa", "bar");
    EXPECT_THAT(messages(), ElementsAre());
    change("1", "2");
    const std::vector<std::vector<std::string>> states{{}, {"bar>psi"}, {"bar>kPa"}, {}, {"1>2"}};
    for (const int position : {3, 2, 1, 0, 1, 4, 2, 3, 1}) {
        history.moveTo(position);
        EXPECT_EQ(messages(), states[size_t(position)]) << position;
    }
    change("x", "y");
    EXPECT_THAT(messages(), ElementsAre("bar>psi", "x>y")) << "what outdated the first is never done again";
    history.undo();
    EXPECT_THAT(messages(), ElementsAre("bar>psi"));
}

TEST_F(SetupCheckModelTest, WhatWasMendedGoesAndComesWithItsItem) {
    const auto edit = [&](const std::function<void()>& change) {
        const SetupUndoScope scope(*setup, "Edit");
        change();
    };
    const auto items = info->getGroup(TID_OUTPUT);
    model.setLive(true);
    edit([&] {
        items->append();
        run<1>([&](SetupCheckModel& list) { list.addInfo("mended", items->append()); });
    });
    edit([&] { items->remove(0); });
    edit([&] { items->remove(0); });
    EXPECT_THAT(messages(), ElementsAre());
    history.undo();
    ASSERT_THAT(messages(), ElementsAre("mended"));
    EXPECT_EQ(model.rows().front()->location.node, items->lastItem());
    edit([&] { items->append(); });
    EXPECT_THAT(messages(), ElementsAre("mended"));
    for (const auto& [position, place] : {std::pair(0, -1), {1, 1}, {2, 0}, {3, 0}}) {
        history.moveTo(position);
        ASSERT_EQ(messages().size(), place < 0 ? 0u : 1u) << position;
        if (place >= 0)
            EXPECT_EQ(model.rows().front()->location.node, items->itemAt(uint32_t(place))) << position;
    }
}

TEST_F(SetupCheckModelTest, WhatWasMendedStaysWithWhatTakesItsItemsPlace) {
    const auto items = info->getGroup(TID_OUTPUT);
    model.setLive(true);
    for (int round = 0; round < 2; ++round) {
        const SetupUndoScope scope(*setup, "Import");
        items->removeAll();
        items->append()->setUtf8(VID_NAME, "Gear");
        if (round == 0) model.addAdhocInfo("Gear has another scale", items->lastItem());
    }
    ASSERT_THAT(messages(), ElementsAre("Gear has another scale"));
    EXPECT_EQ(model.rows().front()->location.node, items->lastItem());
}

TEST_F(SetupCheckModelTest, WhatIsToldOfSeveralItemsOutlivesTheFirst) {
    const auto items = info->getGroup(TID_OUTPUT);
    model.setLive(true);
    for (const bool isOneOfSeveral : {true, false}) {
        const SetupUndoScope scope(*setup, "Edit");
        SetupLocation first(items->append());
        first.isOneOfSeveral = isOneOfSeveral;
        model.addAdhocInfo(isOneOfSeveral ? "A, B" : "A", first);
    }
    const SetupUndoScope scope(*setup, "Edit");
    items->removeAll();
    setup->getSetupCheck().endChecks();
    EXPECT_THAT(messages(), ElementsAre("A, B"));
}

TEST_F(SetupCheckModelTest, AMessageBelongsToTheCheckThatToldItLast) {
    const auto find = [](SetupCheckModel& list) { list.addError("same", {}, false); };
    run<1>(find);
    run<2>(find);
    run<1>(nothing);
    EXPECT_THAT(messages(), ElementsAre("same"));
    run<2>(nothing);
    EXPECT_THAT(messages(), ElementsAre());
}

TEST_F(SetupCheckModelTest, MessagesLeaveWhenTheOutermostScopeEnds) {
    run<1>([](SetupCheckModel& list) { list.addError("old", {}, false); });
    {
        const SetupCheckUpdateScope scope(model, model.algorithm<Check<2>>());
        run<1>(nothing);
        EXPECT_THAT(messages(), ElementsAre("old"));
    }
    EXPECT_THAT(messages(), ElementsAre());
}

TEST_F(SetupCheckModelTest, MessagesAreCountedAndCanBeToldAgainOnceTheirRowsAreGone) {
    for (int time = 0; time < 2; ++time) {
        model.addAdhocError("file");
        model.addAdhocError("font");
        model.addAdhocInfo("file");
        EXPECT_THAT(model.countBySeverity(), ElementsAre(0, 2, 0, 1, 0));
        EXPECT_FALSE(model.getValue(quor::ModelIndex(0, 0), quor::ValueRole::Icon).isEmpty());
        for (int row = 0; row < 3; ++row) model.eraseRow(0);
    }
}

TEST_F(SetupCheckModelTest, ReportsNeedACheck) {
    EXPECT_THROW(model.addInfo("lost", {}), quor::InternalException);
    EXPECT_THROW(model.endUpdate(model.algorithm<Check<1>>()), quor::InternalException);
    EXPECT_THROW(run<1>([](SetupCheckModel&) { throw std::runtime_error("check"); }), std::runtime_error);
    EXPECT_THROW(model.currentAlgorithm(), quor::InternalException);
}
