/*
 * Builds a setup in its present form, takes it back to what version 2.4.13 stored, and opens it by
 * cloning, by conversion to another display and from XML. Each way has to yield the same text from
 * facts, which lists labels, values and limits. The constructor, age, the replacements in the XML
 * test and the expected text describe the same channels, so a change to one of them has to be
 * carried through the others. The last test imports a CAN database again over units that an
 * earlier import left.
 */
#include <gtest/gtest.h>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/conversion/setup_converter.h"
#include "exchange/whole_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/logic/logic_condition_list.h"
#include "framework/base/product.h"
#include "framework/services/files.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/store/reference_labels.h"
#include "support/ui_thread.h"

// A setup that an earlier version has saved shows and computes what it did before.

namespace {

using quor::units::UnitID;
using Item = WholeSetup::Item;

UnitID unit(const char* text) {
    return UnitID::fromText(text);
}

/// Earlier versions showed all distances in kilometres. They didn't know texts such as "MPH", and compared
/// limits as plain numbers.
class SavedUnits : public UiThread, protected WholeSetup {
  protected:
    SavedUnits() : WholeSetup(DISPLAY_KLX_JW7) {
        setup->part<UnitPreferences>().setAutoApply(true);
        UnifiedChannel &way = receive("Way", "distance:m"), &heat = receive("Heat", "temperature:C"),
                       &speed = receive("Speed", "speed:mph"),
                       &height = *channels.findByName("GPSi_Altitude");
        // With this, 250 m is shown as 0.25 km.
        for (UnifiedChannel* const distance : {&way, &height})
            distance->overrideDisplayUnits(unit("distance:km"));
        heat.overrideDisplayUnits(unit("temperature:F"));
        speed.setUnitsMode(ChannelUnitsMode::PassThrough);
        {
            const SetupUndoScope scope(*setup, "Readers");
            for (const auto& [name, tid] : readers) read(name, tid, "Way");
            setSensorMultiplier(*unshareSensor(*read("Thrice", TID_SCALAR, "Way")), 3);
            // Limits are given in the units in which the input is shown, here 4.5 km, and 110 °F
            // for the next one.
            addAlarm("Far", "Way", 4.5);
            addAlarm("Hot", "Heat", 110);
            CanTransmitMsg::createOnPort(*setup, {}, 0)
                .addSignal()
                .setSourceChannel(way.displayChannel()->item());
            for (const char* const name : {"Way", "Farthest", "Frozen", "GPSi_Altitude"})
                addGauge(GAUGE_VT_BAR, name).item()->insertValueT<double>(VID_MAX, 4.5);
            // These two get no input reference, as the formulas applied at the end name their
            // channels.
            read("Twice", TID_MATHS, nullptr);
            read("Double", TID_MATHS, nullptr);
        }
        // Sum and Line have units of their own, unlike the readers that take over those of their
        // input. All three kinds are set, so that age has something to remove.
        for (const auto& [name, tid] : computing) {
            UnifiedChannel& channel = *channels.findByName(name);
            channel.setInputUnits(unit("distance:m"));
            channel.setSensorUnits(unit("distance:m"));
            channel.overrideDisplayUnits(unit("distance:km"));
        }
        MathsChannel(*setup->findChannelItem("Twice")).apply("'Way' * 2");
        MathsChannel(*setup->findChannelItem("Double")).apply("'Speed' * 2");
    }

    /// Makes the setup one of version 2.4.13, which is to be opened again. Writes to the bare store, as the
    /// open setup would keep itself up to date.
    void age() const {
        const auto stored = [this](const char* name) {
            return SetupItemAdaptor(channels.findByName(name)->item()->storeItem());
        };
        // The output units were the input units, unless the user named others.
        for (const auto& [name, tid] : computing) stored(name).deleteValue(VID_UNITS);
        // Nothing in these items asks for kilometres any more, so the "km" in the expected text
        // has to come from the opening.
        for (const char* const name : {"Way", "GPSi_Altitude", "Sum", "Line"}) {
            stored(name).deleteValue(VID_UNITS_OVERRIDE);
            stored(name).changeValueT<bool>(VID_IS_UNITS_OVERRIDE, false);
        }
        // The user has emptied the output units, so that the display no longer converts the number.
        stored("Heat").setString(VID_UNITS, {});
        SetupItemAdaptor conversion(
            channels.findByName("Heat")->member(UnifiedChannel::Member::Units)->sensorItem()->storeItem());
        // With factor 1 and offset 0 the number stays as it is: 100 shows as 100 °F, where the
        // usual 1.8 and 32 would make it 212 °F.
        conversion.changeValueT<double>(VID_MULTIPLIER, 1);
        conversion.changeValueT<double>(VID_OFFSET, 0);
        // Only the unit changes and the number remains 110. As limits were compared as plain
        // numbers, it has to be read as 110 °F and not be converted to 230 °F.
        SetupItemAdaptor(LogicConditionList(setup->findChannelItem("Hot")).conditionAt(0)->storeItem())
            .setUtf8(VID_UNITS, "temperature:C");
        stored("Speed").deleteValue(VID_UNITS_PASSTHROUGH);
        // The text goes into both the channel and the sensor it refers to, so that neither still
        // holds a unit that is understood.
        for (SetupItemAdaptor holder : {stored("Speed"), stored("Speed").getReference(RID_SENSOR)})
            holder.setUtf8(VID_UNITS, "MPH");
        dropLabels(info->storeItem());
        SetupItemAdaptor(info->storeItem()).setUtf8(VID_EDITOR_VERSION, "2.4.13");
    }

    /// Returns what the setup shows, and what it computes at 250 m, 100 mph and 100 degrees.
    static std::string facts(const ::Setup& car) {
        const auto& all = car.part<UnifiedChannelModel>();
        // The numbers enter at the setup channels and are read from the display channels further
        // down, so they pass through the conversions in between.
        for (const auto& [name, number] : {std::pair("Way", 250), {"Speed", 100}, {"Heat", 100}})
            setCurrentValue(*all.findByName(name)->setupChannel(), number);
        std::string text;
        // Writes a comma after the last entry too, which is why the expected text ends with one.
        // Without units the bare number appears, such as 0.75.
        const auto add = [&](double number, const UnitID& units = {}) {
            text += textWithUnit(number, {.unit = units, .system = car.getUnitSystem()}).toUtf8() + ", ";
        };
        for (const auto& [name, tid] : readers) text += all.findByName(name)->label().toUtf8() + ", ";
        for (const char* const name : {"Way", "Heat", "Speed"}) {
            const UnifiedChannel& channel = *all.findByName(name);
            add(getCurrentValue(*all.findByName(name)->displayChannel()).toDouble(), channel.displayUnits());
        }
        // Shows which number the readers receive. Twice gives 0.5 from 0.25 km, not 500 from 250
        // m, and Double gives 200 from 100 mph.
        for (const char* const name : {"Thrice", "Twice", "Double"})
            add(getCurrentValue(*all.findByName(name)->displayChannel()).toDouble());
        for (const char* const name : {"Far", "Hot"}) {
            const LogicConditionList conditions(car.findChannelItem(name));
            add(conditions.limit(0), conditions.limitUnits(0));
        }
        // The four bars from the constructor give the four entries of 4.5 km. Other gauges on the
        // page are passed over, and a bar that has lost its maximum would show up as 0.
        for (const Item& gauge : getPageItem(car, 1)->getGroup(TID_GAUGE)->items())
            if (gauge->getInteger(VID_GAUGE) == GAUGE_VT_BAR)
                add(gauge->getValueOr<double>(VID_MAX, 0), limitKindGetter(gauge, RID_CHANNEL)().unit);
        // The at calls throw if the message or its signal got lost on the way, instead of reading
        // past the end.
        const CanTransmitSignal sent = CanTransmitMsg::listAll(car).at(0).signals().at(0);
        add(getCurrentValue(*sent.item()->getReference(RID_INPUT)->getChannel()).toDouble());
        return text;
    }

    // Follows the order in which facts appends: seven labels, three values, three results, two
    // limits, four ends of bars and the number to be transmitted.
    static constexpr const char* asBefore =
        "Farthest [km], Average [km], Frozen [km], Chosen [km], Limited [km], Sum [km], Line [km], "
        "0.25 km, 100 °F, 100 mph, 0.75, 0.5, 200, 4.5 km, 110 °F, 4.5 km, 4.5 km, 4.5 km, 4.5 km, 0.25, ";

    // Sum and Line have to stay at the end, as computing takes the last two. The order is also
    // that of the labels in the expected text.
    static constexpr std::pair<const char*, uint16_t> readers[] = {
        {"Farthest", TID_MAX},     {"Average", TID_AVERAGE},      {"Frozen", TID_FREEZE},
        {"Chosen", TID_IF_SENSOR}, {"Limited", TID_LIMIT_FILTER}, {"Sum", TID_INTEGRATOR},
        {"Line", TID_SCALAR}};
    /// The others pass their input on.
    static constexpr auto computing = std::span(readers).last<2>();

    // Opens a scope of its own, so it can be called inside another one, as the constructor does,
    // or outside.
    void addAlarm(const char* name, const char* input, double limit) const {
        const SetupUndoScope scope(*setup, "Add alarm");
        const Item alarm = addChannel(*setup, ChannelKind::Logic, name);
        alarm->setReference(RID_INPUT, setup->findChannelItem(input));
        LogicConditionList(alarm).setComparator(0, Comparator::Less);
        LogicConditionList(alarm).setLimit(0, limit);
    }
    // Opens no undo scope, so the callers hold one. A null input leaves the reference unset, which
    // suits channels with a formula.
    Item read(const char* name, uint16_t tid, const char* input) const {
        const Item reader = addChannelWithTID(*setup, tid, name);
        if (input) reader->setReference(RID_INPUT, setup->findChannelItem(input));
        return reader;
    }

  private:
    // Walks the whole tree below the item and gives each reference a default set of labels. The
    // types are asked for at each level, so kinds of items added later are visited as well.
    static void dropLabels(SetupItemAdaptor item) {
        if (item.getTid() == TID_REFERENCE) ReferenceLabels().writeTo(item);
        for (const uint16_t tid : Velmora5::getTypeList(item.storeItem()))
            for (const SetupItemAdaptor child : item.childRange(tid)) dropLabels(child);
    }
    UnifiedChannel& receive(const char* name, const char* units) const {
        const SetupUndoScope scope(*setup, "Receive");
        const CanSetupSignal signal = CanSetupSignal::createNamed(*setup, 0, name);
        signal.scaling().setUnits(unit(units));
        return *signal.unifiedChannel();
    }
};

} // namespace

TEST_F(SavedUnits, StayWhenTheSetupIsOpenedAndSavedAnew) {
    age();
    // The aged store is judged through a clone, as the setup that is already open was changed
    // beneath its surface.
    const std::shared_ptr<::Setup> opened = setup->clone();
    EXPECT_EQ(facts(*opened), asBefore);
    EXPECT_EQ(opened->getSetupCheck().rowCount(), 0) << "nothing has changed";
    EXPECT_TRUE(reopensUnmodified(*opened));
}

TEST_F(SavedUnits, StayOnAnotherDisplay) {
    age();
    // The converter gets a clone too, so it starts from a setup that was opened from the old
    // store.
    SetupConverter converter(*setup->clone(), DISPLAY_JW34, true, {});
    converter.convert({});
    EXPECT_EQ(facts(*converter.openResult()), asBefore);
}

TEST_F(SavedUnits, StayInAnXmlFile) {
    // Here age isn't called. The file is written in today's form, and its text is then taken back
    // to the earlier one.
    writeDisplaySetupXml(*setup, pathOf("car.xml"));
    quor::String xml(quor::readFileBytes(pathOf("car.xml")));
    // Each pair holds today's text and the earlier one. They run in this order on text that is
    // already changed, and they depend on the line breaks and the sequence of elements that the
    // writer produces.
    const std::pair<quor::String, const char*> changes[] = {
        {" version=\"" + quor::String(quor::product::version) + "\"", ""},
        {"<units_override>distance:km</units_override>\n<use_units_override>1</use_units_override>\n", ""},
        {"<input_units>distance:m</input_units>\n<units>distance:m</units>",
         "<input_units>distance:m</input_units>"},
        {"Line:Sensor\">\n<output_type>1</output_type>\n<units>distance:m</units>",
         "Line:Sensor\">\n<output_type>1</output_type>"},
        {"<units>temperature:C</units>", ""},
        {"<factor>1.8</factor>\n<offset>32</offset>", ""},
        {R"(<GROUP UNITS="temperature:F"/>)", R"(<GROUP UNITS="temperature:C"/>)"},
        {"<units>speed:mph</units>", "<units>MPH</units>"},
        {"<units_pass_through>1</units_pass_through>", ""}};
    // A pair that finds nothing fails here. Otherwise the file would keep its present form in that
    // place, and the test would prove less than it seems to.
    for (const auto& [now, before] : changes) EXPECT_NE(xml.Replace(now, quor::String(before)), 0u) << now;
    quor::writeFileBytes(pathOf("car.xml"), xml.toUtf8());
    EXPECT_EQ(facts(*readDisplaySetupXml(pathOf("car.xml")).setup), asBefore);
}

/// Earlier imports left texts that they didn't know, such as "Psi".
TEST_F(SavedUnits, AreUnderstoodWhenTheirDatabaseComesAgain) {
    // Describes one message with two unsigned 16-bit signals, Oil from bit 0 and Fuel from bit 16.
    // The scale is the factor from raw to value: with 0.1, a raw 1000 means 100.
    const auto import = [this](const char* scale) {
        ImportDbcModel model;
        std::string text = "BO_ 1 F: 8 X\n";
        for (const char* const signal : {"Oil : 0", "Fuel : 16"})
            text += std::string(" SG_ ") + signal + "|16@1+ (" + scale + ",0) [0|0] \"Psi\" X\n";
        model.loadText(text, "car.dbc");
        ImportDbc(model, 1, ImportDbcMode::Replace, {nullptr, "Import", setup}).run();
    };
    // Looks the channel up on each call, since imports, clearing and undo can replace or remove
    // it. The result can be null, which the loop at the end of the test relies on.
    const auto oil = [this] { return channels.findByName("Oil"); };
    import("1");
    // Puts the unit back to the bare text, as an earlier import would have left it.
    for (const char* const name : {"Oil", "Fuel"})
        CanSetupSignal(channels.findByName(name)->item()).scaling().setUnits(unit("Psi"));
    addAlarm("Low", "Oil", 30);
    CanTransmitSignal sent;
    {
        const SetupUndoScope scope(*setup, "Readers");
        sent = CanTransmitMsg::createOnPort(*setup, {}, 0).addSignal();
        sent.setUnits(unit("Psi"));
        sent.setSourceChannel(oil()->item());
        read("Formula", TID_MATHS, nullptr);
    }
    MathsChannel(*setup->findChannelItem("Formula")).apply("'Oil' * 2");
    {
        const SetupUndoScope scope(*setup, "Table of the user");
        FunctionTable table;
        // The second point maps a raw 100 to 50. Its raw side is what the cases below follow.
        table.points = {{0.0, 0.0}, {100.0, 50.0}};
        table.save(channels.findByName("Fuel")->changeSensorType(TID_FUNCTION).get());
    }
    // At a scale of 0.1 the same value needs ten times the raw number, so the last point moves
    // from 100 to 1000. After the signals are cleared, the table of the user is gone and 0 stands
    // for an empty one.
    const struct {
        const char* scale;
        bool isCleared;
        double lastRaw; ///< of the table
    } cases[] = {{"1", false, 100}, {"0.1", false, 1000}, {"1", true, 0}};
    // Each case needs the state with "Psi" again, so the end of the loop undoes step by step until
    // Oil is back with that unit, or until there is nothing left to undo.
    for (const auto& [scale, isCleared, lastRaw] : cases) {
        SCOPED_TRACE(lastRaw);
        if (isCleared) clearReceivedSignals(*setup, 1);
        import(scale);
        EXPECT_EQ(oil()->label(), "Oil [kPa]");
        // The limit is converted along with the label: 30 psi are 206.843 kPa.
        EXPECT_NEAR(LogicConditionList(setup->findChannelItem("Low")).limit(0), 206.843, 1e-3);
        // Unlike the limit, the formula and the transmitted signal still work with the plain 100,
        // giving 200 and 100 as they did before the import.
        setCurrentValue(*oil()->setupChannel(), 100);
        EXPECT_NEAR(getCurrentValue(*setup->findChannelItem("Formula")->getChannel()).toDouble(), 200, 1e-3);
        EXPECT_NEAR(getCurrentValue(*sent.item()->getReference(RID_INPUT)->getChannel()).toDouble(), 100,
                    1e-3);
        FunctionTable table;
        table.load(channels.findByName("Fuel")->sensorItem().get());
        EXPECT_EQ(table.points.empty() ? 0 : table.points.back().raw.toDouble(), lastRaw);
        while (history.canUndo() && (!oil() || oil()->displayUnits() != unit("Psi"))) history.undo();
    }
}
