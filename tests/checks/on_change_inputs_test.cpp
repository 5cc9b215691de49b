/*
 * Checks that a channel which reacts to changes of its inputs keeps waiting for them when a newly
 * imported CAN database lacks them. Each import replaces the signals of the one before, so leaving
 * out a name makes that input go missing, and importing it again must reconnect it by name. The
 * key event and the revert companion of the channel are followed through the same steps.
 */
#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "checks/checked_setup.h"
#include "features/events/keypad_events.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/item_references.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class OnChangeInputs : public testing::Test, protected CheckedSetup {
  protected:
    void import(std::initializer_list<const char*> signals) {
        std::string text = "BO_ 1 F: 8 X\n";
        // All signals share the same 8 bits, since only their names matter here.
        for (const std::string name : signals) text += " SG_ " + name + " : 0|8@1+ (1,0) [0|0] \"\" X\n";
        ImportDbcModel model;
        model.loadText(text, "car.dbc");
        ImportDbc(model, 0, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    }
    /// Returns the names of the inputs. Missing ones are followed by "?".
    static std::vector<std::string> inputsOf(const SetupItem& channel) {
        std::vector<std::string> names;
        for (const uint16_t number : getReferenceNumbers(channel)) {
            const std::optional<LostChannel> lost = findLostChannel(channel, number);
            // A lost input has no channel to ask, so its name comes from what the reference has
            // kept.
            names.push_back(lost ? lost->name.toUtf8() + "?" : getReferenceName(channel, number).toUtf8());
        }
        return names;
    }
};

TEST_F(OnChangeInputs, AreAwaitedWhileADatabaseLacksThem) {
    import({"Map", "Oil"});
    uint8_t key = 0;
    edit([&] {
        const Item changed = scalar("MapChanged", item("Map"));
        changeSensorType(*changed, TID_ON_CHANGE);
        changed->setReference(2, item("Oil"));
        // The companion needs the same inputs, and expectInputs() later checks that both lists
        // stay equal.
        copyReferencesFrom(*getXref(*changed, RID_REVERT_COMPANION), *changed);
        KeypadEvents events(*setup);
        key = events.userEventForChannel(item("MapChanged"));
        events.findOrCreateKeypadEvent(PAGE_ALL_SCREENS, EventEffectCode::Reset, key, EventKind::Click,
                                       scalar("Stint"));
    });
    const Item changed = item("MapChanged");
    const auto expectInputs = [&](const auto& inputs) {
        EXPECT_THAT(KeypadEvents(*setup).channelsOfKey(key), ElementsAre(changed));
        EXPECT_THAT(inputsOf(*changed), inputs);
        EXPECT_THAT(inputsOf(*getXref(*changed, RID_REVERT_COMPANION)), inputs);
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { import({"Oil"}); }));
    expectInputs(ElementsAre("Map?", "Oil"));
    EXPECT_THAT(newMessages(*setup),
                ElementsAre("W: Reference to missing channel \"Map\" from \"MapChanged\"."));
    import({"Speed"});
    // Map was already missing before this import and must not be dropped by a second one that
    // lacks it too.
    expectInputs(ElementsAre("Map?", "Oil?"));
    // The missing names have to survive saving and opening without counting as a change.
    EXPECT_TRUE(reopensUnmodified(*setup));
    import({"Map", "Oil"});
    expectInputs(ElementsAre("Map", "Oil"));
    EXPECT_THAT(newMessages(*setup), IsEmpty());
}

} // namespace
