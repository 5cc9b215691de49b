/*
 * Reads and writes the LED groups, their rules and the rules' conditions as nested archive
 * elements. The same functions serve both directions: they pass values through the archive and,
 * when loading, store them in the items. Writing goes through the existing groups. Reading adds
 * groups and rules within one undo step, and puts the rules of a predefined group into the
 * existing group of that name.
 */
#include "features/leds/led_rules_xml.h"

#include "features/leds/led_condition_properties.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "framework/serial/archive/archive.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "widgets/properties/properties.h"

using quor::Archive;
using quor::RCPtr;

namespace {

/// Reads or writes an element for each item. Reading appends items.
template <class Serialize>
void serializeEach(Archive& archive, std::string_view name, SetupGroup& items, const Serialize& serialize) {
    // The call of next() opens an element in both directions. When reading, it also ends the loop
    // after the last one, and each element gets a freshly appended item that serialize then fills.
    quor::ArchiveSection element(name, archive);
    if (archive.isLoading()) {
        while (element.next()) serialize(archive, items.append());
    } else {
        for (const RCPtr<SetupItem>& item : items.items())
            if (element.next()) serialize(archive, item);
    }
}

void serializeLedCondition(Archive& archive, const RCPtr<SetupItem>& condition) {
    SetupUndoTarget undoTarget(condition->getSetup());
    // When loading, it isn't known yet whether the file has legacy terms, so they are always
    // tried. When writing, they appear only for a condition that still has them.
    if (archive.isLoading() || hasLegacyTerms(*condition)) {
        Properties legacy(&undoTarget);
        defineLegacyConditionProperties(legacy, condition);
        legacy.tree().serialize(archive);
    }
    Properties set(&undoTarget);
    defineConditionProperties(set, condition);
    set.tree().serialize(archive);
    LEDRuleLogicModel(condition).serializeTerms(archive);
}

void serializeLedRule(Archive& archive, const RCPtr<SetupItem>& rule) {
    quor::String name = rule->getString(VID_NAME);
    auto priority = rule->getValueOr<uint16_t>(VID_PRIORITY, 0);
    auto mask = rule->getValueOr<uint64_t>(VID_BITMASK_64, 0);
    archive.serializeAttribute("name", name);
    archive.serializeAttribute("priority", priority);
    archive.serializeAttribute("bitmask", mask);
    // The locals now hold what was read. When writing, the rule is left untouched.
    if (archive.isLoading()) {
        rule->setString(VID_NAME, name);
        rule->insertValueT<uint16_t>(VID_PRIORITY, priority);
        rule->insertValueT<uint64_t>(VID_BITMASK_64, mask);
    }
    // Without a "conditions" element the scope is false and the rule gets no conditions.
    if (const quor::ArchiveScope conditions("conditions", archive); conditions)
        serializeEach(archive, "condition", *rule->getGroup(TID_CONDITION), serializeLedCondition);
}

struct LedGroupHeading {
    quor::String name;
    quor::String pages;
    bool isPredefined = false;

    void serialize(Archive& archive) {
        archive.serializeAttribute("name", name);
        archive.serializeElement("pages", pages);
        // The attribute is written only for predefined groups, so a group without it is read as an
        // ordinary one.
        if (archive.isLoading() || isPredefined) archive.serializeAttribute("predefined", isPredefined);
    }
};

void serializeRulesOf(Archive& archive, SetupItem& group, const LedRuleDetails& details) {
    serializeEach(archive, "rule", *group.getGroup(TID_LED_RULE),
                  [&](Archive& place, const RCPtr<SetupItem>& rule) {
                      serializeLedRule(place, rule);
                      // Runs while the rule's element is still open, after its own values and
                      // conditions, so the additional data ends up in that element.
                      if (details) details(rule);
                  });
}

void storeLedGroup(Archive& archive, const RCPtr<SetupItem>& group) {
    LedGroupHeading{group->getString(VID_NAME), group->getString(VID_CONNECTOR_JSON), group->isPredefined()}
        .serialize(archive);
}

void loadLedGroup(Archive& archive, Setup& setup, const LedRuleDetails& details) {
    LedGroupHeading heading;
    heading.serialize(archive);
    RCPtr<SetupItem> group;
    // Looks for the group that the setup already has, whose pages then stay as they are. If there
    // is none, or the group isn't predefined, a new group is added with the pages from the file.
    if (heading.isPredefined)
        group = setup.getInfoItem()->findLocalUtf8(TID_LED_GROUP, VID_NAME, heading.name.toUtf8());
    if (!group) {
        group = addLedGroup(setup, heading.name);
        group->setString(VID_CONNECTOR_JSON, heading.pages);
    }
    serializeRulesOf(archive, *group, details);
}

} // namespace

void serializeLedRules(Setup& setup, Archive& archive, const LedRuleDetails& details) {
    // Throws before anything is read or written if there is no group.
    const RCPtr<SetupGroup> groups = requireLedGroups(setup);
    if (!archive.isLoading())
        return serializeEach(archive, "group", *groups, [&](Archive& place, const RCPtr<SetupItem>& group) {
            storeLedGroup(place, group);
            serializeRulesOf(place, *group, details);
        });
    runAsStep(setup, quor::translate("Import LED Rules"), [&] {
        // Doesn't use serializeEach, which would append a new group for each element, even for a
        // predefined one that exists.
        for (quor::ArchiveSection element("group", archive); element.next();)
            loadLedGroup(archive, setup, details);
    });
}
