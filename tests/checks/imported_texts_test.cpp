#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "checks/checked_setup.h"
#include "features/logic/logic_condition_list.h"

namespace {

/// If a signal has texts, conditions use its number.
class ImportedTexts : public testing::Test, protected CheckedSetup {
  protected:
    void import(const std::string& texts) {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ Gear : 0|8@1+ (1,0) [0|0] \"\" X\n" +
                           (texts.empty() ? "" : "VAL_ 1 Gear " + texts + " ;\n"),
                       "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    }
};

TEST_F(ImportedTexts, ComeAndGoWhileConditionsGoOn) {
    import("");
    edit([this] { logic("High", item("Gear"), Comparator::Greater, 3); });
    for (const char* const texts : {"0 \"N\" 1 \"First\"", "0 \"First\" 1 \"N\"", ""}) {
        import(texts);
        const LogicConditionList high(item("High"));
        EXPECT_EQ(high.input(0), item(*texts ? "Gear:Value" : "Gear"));
        EXPECT_EQ(high.limit(0), 3) << "as it was typed";
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

/// Filters use the numbers in the frame, while users enter the values that the channel shows.
TEST_F(ImportedTexts, LeaveFiltersAndInitialValuesWhenTheFileHasAnotherFactor) {
    const auto importRevs = [this](const char* factor) {
        ImportDbcModel model;
        model.loadText("BO_ 1 F: 8 X\n SG_ Revs : 0|16@1+ (" + std::string(factor) + ",0) [0|0] \"rpm\" X\n",
                       "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    };
    importRevs("0.25");
    const CanSetupSignal revs(item("Revs"));
    revs.timing().setInitialValueText("600");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { importRevs("0.5"); }));
    EXPECT_EQ(std::pair(revs.scaling().multiplier(), revs.timing().initialValueText()),
              std::pair(0.5, quor::String("600")));
}

} // namespace
