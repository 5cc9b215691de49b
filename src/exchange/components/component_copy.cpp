/*
 * Copies chosen channels, gauges, LED rules, pages and other items from one setup to another,
 * together with what they refer to, and returns messages about losses. Planning settles the name
 * that an item has in the target and queues a copy if one is needed. Copying an item makes its
 * references use the target's names, which plans further items, so the queue can grow until
 * everything needed is there. Pages are assigned after the queue is empty, when their channels
 * exist. The free functions for counterparts and support judge a component without changing
 * anything, and the copy relies on them as well.
 */
#include "exchange/components/component_copy.h"

#include <deque>
#include <map>
#include <set>

#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "exchange/export/stored_references.h"
#include "exchange/xml/stored_rest.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_counterparts.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_setup.h"
#include "features/logic/latch_losses.h"
#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_resources.h"
#include "gauges/page_scaling.h"
#include "logdata/logger/logger_channel.h"
#include "screens/library/library_page_assignment.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/model/can_port_items.h"
#include "setup/model/event_keys.h"
#include "setup/model/item_references.h"
#include "setup/model/page_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

using Component = quor::RCPtr<SetupItem>;

// Pictures are known by their file name and other items by their name. Searching, renaming and
// rewriting references must all use this same key, or a reference would no longer meet its item.
uint16_t keyVidOf(const SetupItem& item) {
    return item.getTid() == TID_BITMAP ? VID_FILE_NAME : VID_NAME;
}

// A page without a number is taken as the page that all screens share.
uint16_t pageIdOf(const SetupItem& page) {
    return page.getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
}

bool isSensorItem(const SetupItem& item) {
    return sensorTypeInfo(item.getTid()).tid != 0;
}

// Ports are counted from 0 in the code and from 1 in messages, so port 0 is shown as "CAN port 1".
String needsCanPort(const String& name, int port) {
    return translate("'%0' needs CAN port %1, which is not available.").arg(name).arg(port + 1);
}

/// Returns the item as a CAN message if its name was generated. These messages are matched by their CAN ID.
CanTransmitMsg unnamedMessage(const SetupItem& item) {
    CanTransmitMsg message(item.getSetup().getItemOfHandle(item.storeItem()));
    if (!message) return {};
    const String prefix = CanTransmitMsg::usualNames(message.port()).prefix;
    const String name = message.name();
    // A name is generated if nothing but digits follows the prefix. If the prefix were "Msg", then
    // "Msg12" and a bare "Msg" would count, but "Msg12b" wouldn't.
    const bool isUsual =
        name.StartsWith(prefix) && name.find_first_not_of(L"0123456789", prefix.length()) == String::npos;
    return isUsual ? message : CanTransmitMsg();
}

String notSupported(const String& name) {
    return translate("'%0' is not supported by this display.").arg(name);
}

/// Returns the parent for a copy of an item; null if the item can't be copied by itself.
Component homeOf(const SetupItem& item, const Setup& target) {
    const Setup& source = item.getSetup();
    const Component parent = item.getParent();
    // Channels and children of the info item go to the target's info item, and children of the
    // root to its root. What lies below a CAN port goes to the same port of the target, and it is
    // an error if that port is missing or protected. An item with another parent has no home of
    // its own.
    if (item.getTid() == TID_OUTPUT || parent == source.getInfoItem()) return target.getInfoItem();
    if (parent == source.getRoot()) return target.getRoot();
    const int port = getCanPortOfItem(*parent);
    if (port < 0) return nullptr;
    Component equipment = getCanPortItem(target, port);
    if (!equipment || isCanPortProtected(target, port))
        throw quor::Exception(needsCanPort(item.getString(VID_NAME), port));
    return equipment;
}

/// True for automatic channels and most sensors. Their copies may get other names.
bool isPrivateItem(const SetupItem& item) {
    if (item.isPredefined()) return false;
    // An automatic channel that belongs to a primary channel isn't private, because `plan` decides
    // about it together with that channel.
    if (item.getTid() == TID_OUTPUT)
        return item.getBool(VID_AUTO, false) && !getXref(item, RID_SENSOR_OUTPUT);
    return isSensorItem(item) && item.getTid() != TID_COLOUR_GRADIENT &&
           !isInstanceBoundSensorType(item.getTid());
}

// Performs a single import. All components must go through `choose` before the first call of
// `plan`, since `plan` replaces an item of the target if the original is chosen, and mostly keeps
// it otherwise.
class ComponentCopy {
  public:
    ComponentCopy(Setup& source, Setup& target, TransferLog& messages, const TransferProgress& progress)
        : source(source),
          target(target),
          messages(messages),
          progress(progress),
          gaugeLosses(source.getDisplayType(), target.getDisplayType()),
          latchLosses(source.getDisplayType(), target.getDisplayType()) {}

    void run(std::vector<Component> components) {
        // This shortens the list, so it must come before the components are chosen. The LED
        // warning must come before `takeLedMode` changes the mode that it compares.
        leavePicturesToPages(components);
        tellSilencedLeds(components);
        // The rates are noted by name, because replaced channels are new items afterwards.
        std::vector<std::pair<String, uint8_t>> logRates;
        for (const LoggedChannel& logged : listLogged(LoggerChannel::listAll(target)))
            logRates.emplace_back(logged.channel.name(), logged.rate);
        // Choosing comes first for the whole list: planning one component can reach another, and
        // must know by then that it is chosen.
        for (const Component& component : components) choose(component);
        for (const Component& component : components) {
            // Gauges skip `plan`, as they have no name to settle. They overwrite their
            // counterpart, and having no home, they aren't added if there is none.
            if (component->getTid() == TID_GAUGE)
                queue.push_back({component, findCounterpart(*component, target), {}});
            else if (component->getTid() == TID_LED_RULE)
                planLedRule(component);
            else if (component->getTid() != TID_SCREEN_PAGES)
                plan(component);
        }
        for (const Component& component : components)
            if (component->getTid() == TID_SCREEN_PAGES) planPage(component);
        for (size_t done = 0; !queue.empty(); queue.pop_front()) {
            // The share refers to the copies known so far: 2 done and 6 waiting give 0.25. It can
            // fall when a copy queues further items.
            if (progress) progress(double(done) / double(done + queue.size()));
            copy(queue.front());
            ++done;
        }

        // The queue is empty now, so the channels planned for the pages are in the target.
        for (const Component& component : components) {
            if (progress) progress(1);
            if (component->getTid() == TID_SCREEN_PAGES) copyPage(pageIdOf(*component));
            if (component->getTid() == TID_GAUGE || component->getTid() == TID_LED_RULE)
                takeLedMode(*component);
        }
        // This waits until all channels are copied, as a later replacement would lose the rate
        // again.
        keepLogRates(logRates);
        removeUnreadConversionChannels(target);
        for (const quor::StringList& losses : {gaugeLosses.texts(), latchLosses.texts()})
            for (const String& loss : losses) messages.push_back({quor::logging::Level::Warning, loss});
    }

  private:
    // One entry of the queue. If `place` is set, `home` isn't used; if both are null, nothing is
    // added to the target.
    struct Copy {
        Component original;
        Component place; ///< the item that is overwritten; null for a new item
        Component home;  ///< the parent of a new item
    };

    // Marks a component as one that replaces its counterpart. For a channel, the target is
    // prepared at once, so that the searches in `plan` already see the result.
    void choose(const Component& component) {
        chosen.insert(component.get());
        if (component->getTid() == TID_OUTPUT) {
            takeKindOf(*component);
            removeOtherFamily(*component);
            // The signal at the start of the channel's input modifiers is chosen with it.
            // Otherwise a signal of the same name in the target would be kept, and the copy would
            // read that one.
            const Component input = InputModifierChain::skipModifiers(component->getReference(RID_INPUT));
            if (input && input->getTid() == TID_SOURCE && !input->isPredefined()) chosen.insert(input.get());
        }
        if (component->getTid() != TID_GAUGE) return;
        // The logic channels for the limits of shift lights are replaced together with the gauge.
        for (const Component& used : usedItems(*component))
            if (const Component sensor = used->getReference(RID_SENSOR);
                sensor && sensor->getTid() == TID_ALARM &&
                (used->isPredefined() || used->getBool(VID_AUTO, false)))
                chosen.insert(used.get());
    }

    /// Removes pictures and their selectors from the list if they are copied with a page that is resized.
    void leavePicturesToPages(std::vector<Component>& components) {
        // If the pages keep their size, pictures and selectors stay in the list and are copied
        // like other components.
        if (!PageScaling(source.getDisplayType(), target.getDisplayType())) return;
        for (const Component& page : components) {
            if (page->getTid() != TID_SCREEN_PAGES) continue;
            for (const Component& used : usedItems(*page)) {
                if (used->getTid() == TID_BITMAP) leftToPages.insert(used.get());
                // A selector goes with the page only if the target supports this type. It then
                // takes along the pictures it selects, so that none of them is copied a second
                // time by itself.
                const Component selection = used->getReference(RID_SENSOR);
                if (!selection || selection->getTid() != TID_BITMAP_SEL ||
                    !target.getDisplayType().supportsSensor(TID_BITMAP_SEL))
                    continue;
                leftToPages.insert(used.get());
                for (const Component& picture : usedItems(*used))
                    if (picture->getTid() == TID_BITMAP) leftToPages.insert(picture.get());
            }
        }
        // The set is kept after this, because `planPage` must not plan these items either.
        std::erase_if(components,
                      [this](const Component& component) { return leftToPages.contains(component.get()); });
    }

    /// Restores the log rates of channels that were logged before.
    void keepLogRates(const std::vector<std::pair<String, uint8_t>>& rates) const {
        // Channels that are no longer logged are passed over, and channels that weren't logged
        // before keep the rate they have now.
        std::map<String, LoggerChannel> present;
        for (const LoggerChannel& each : LoggerChannel::listAll(target)) present.emplace(each.name(), each);
        for (const auto& [name, rate] : rates)
            if (const auto channel = present.find(name); channel != present.end())
                channel->second.setRate(rate);
    }

    /// Makes the channel's counterpart a text or a number, too. As with a choice by hand, whoever reads a
    /// number goes on reading it.
    void takeKindOf(const SetupItem& channel) const {
        const Component present = primaryChannelItem(findCounterpart(channel, target));
        const Component sensor = channel.getReference(RID_SENSOR),
                        former = present ? present->getReference(RID_SENSOR) : nullptr;
        // Nothing changes unless both channels have a sensor and exactly one of the two is a text.
        if (sensor && former && isTextSensor(sensor.get()) != isTextSensor(former.get()))
            unifiedChannelOfItem(present)->changeSensorType(sensor->getTid());
    }

    /// Removes the channel's counterpart if it is built differently, such as without converted units.
    void removeOtherFamily(const SetupItem& channel) const {
        if (isCanTransmitMessage(channel.storeItem())) return;
        // `findCounterpart` can also find a channel by the name of the converted units. Suppose
        // the channel "A" has the companion "B". If the target's "B" belongs to an "A", the owner
        // has the right name and stays. If "B" stands alone, its name differs from "A" and it is
        // removed here.
        Component primary = findCounterpart(channel, target);
        if (const Component owner = primary ? getXref(*primary, RID_SENSOR_OUTPUT) : nullptr) primary = owner;
        if (!primary || primary->getString(VID_NAME) == channel.getString(VID_NAME)) return;
        // The events must be redirected while the old channel still exists.
        redirectEvents(*primary, channel);
        // The members are looked up before the first one is removed, since they are found through
        // the primary channel. Each is tested for validity because an earlier removal may have
        // taken it along.
        for (const Component& member :
             {getXref(*primary, RID_UNITS_COMPANION), getXref(*primary, RID_RAW_COMPANION), primary}) {
            if (!member || !member->isValid()) continue;
            clearPlace(*member, *target.getInfoItem());
            member->remove();
        }
    }

    // Returns the source's items that the stored references point to. References without an
    // existing item are dropped, but an item that is referred to twice is listed twice.
    std::vector<Component> usedItems(const SetupItem& item) const {
        std::vector<Component> used;
        for (const StoredReference& reference : listStoredReferences(item.storeItem()))
            if (Component found = source.getItemOfHandle(reference.target)) used.push_back(found);
        return used;
    }

    void planLedRule(const Component& rule) {
        if (!canTakeComponent(rule, target)) throw quor::Exception(notSupported(rule->getString(VID_NAME)));
        const Component group = ledGroupFor(*rule->getParent());
        Component place = findCounterpart(*rule, target);
        // Overwriting the rule would leave it in its old group. It is removed instead, and the
        // copy is added to the right group.
        if (place && place->getParent() != group) {
            place->remove();
            place = nullptr;
        }
        queue.push_back({rule, place, group});
    }

    Component ledGroupFor(const SetupItem& original) {
        const String name = original.getString(VID_NAME);
        const ScreenIds screens = screensOfGroup(original);
        // Groups are matched by name. A missing group is created with the screens of the original,
        // while a present one keeps its own, as rules that are already in it depend on them.
        const Component known =
            target.getInfoItem()->findLocalUtf8(TID_LED_GROUP, VID_NAME, original.getUtf8String(VID_NAME));
        if (!known) {
            const Component group = addLedGroup(target, name);
            setScreensOfGroup(*group, screens);
            return group;
        }
        // Several rules can share a group. The insertion succeeds once for each name, so the
        // warning isn't repeated.
        if (screensOfGroup(*known) != screens && toldGroups.insert(name).second)
            messages.push_back(
                {quor::logging::Level::Warning,
                 translate("LED group '%0' keeps its screens: the imported rules light only there.")
                     .arg(name)});
        return known;
    }

    /// Plans to copy the channels that a page needs. All else is copied with the page.
    void planPage(const Component& page) {
        for (const Component& event : page->getGroup(TID_KEYPAD_EVENT)->items()) planEventSource(*event);
        std::vector<Component> used = usedItems(*page);
        std::set<const SetupItem*> stages;
        // The list grows while it is walked. That is why the loop uses an index, and why the item
        // is copied out of the vector: `push_back` may move the elements.
        for (size_t next = 0; next < used.size(); ++next) {
            const Component item = used[next];
            if (item->getTid() == TID_BITMAP || item->getTid() == TID_COLOUR_GRADIENT) continue;
            // A companion of a selector that is copied with the page is left to the page, too.
            // Without a primary channel the pointer is null, which the set doesn't contain.
            if (const Component primary = getXref(*item, RID_SENSOR_OUTPUT);
                leftToPages.contains(primary.get()))
                continue;
            const bool isLeft = leftToPages.contains(item.get());
            // Input modifiers, and selectors left to the page, aren't planned themselves, but the
            // channels before them are. `stages` lets each be followed once, so the walk also ends
            // if channels read each other in a circle.
            if (item->getTid() != TID_OUTPUT || !(isLeft || InputModifierChain::isModifier(*item))) {
                if (!isSensorItem(*item) || !isPrivateItem(*item)) plan(item);
            } else if (stages.insert(item.get()).second) {
                for (const Component& before : usedItems(*item)) used.push_back(before);
            }
        }
    }

    /// Decides whether an item is copied, and returns its name in the target.
    String plan(const Component& item) {
        // The name is entered before anything else is planned, so items that refer to each other
        // in a circle find it here and the recursion ends. The reference stays valid meanwhile,
        // since insertions into a `std::map` don't move its elements.
        if (const auto known = names.find(item.get()); known != names.end()) return known->second;
        String& name = names[item.get()] = item->getString(keyVidOf(*item));
        // A picture that wasn't chosen is brought over at once, without the queue. It can have
        // another file name in the target, so the returned name is used.
        if (item->getTid() == TID_BITMAP && !chosen.contains(item.get()))
            return name = bringGraphic(target, item.get())->getString(VID_FILE_NAME);
        const Component counterpart = findCounterpart(*item, target);
        bool replaces = chosen.contains(item.get());
        // A companion follows its primary channel. If the target has the companion and the primary
        // wasn't chosen, the present one is used. Otherwise the primary is planned first, and the
        // companion replaces its counterpart only if the primary is copied. If it isn't, and the
        // target has no such companion, readers get the primary channel instead.
        if (const Component primary = getXref(*item, RID_SENSOR_OUTPUT);
            primary && !getXref(*primary, RID_SENSOR_OUTPUT)) {
            if (counterpart && !chosen.contains(primary.get()))
                return name = nameOfPresent(*item, counterpart);
            const String primaryName = plan(primary);
            replaces = copied.contains(primary.get());
            if (!replaces && !counterpart) return name = primaryName;
        }
        // What the target has is kept unless it is to be replaced. Private items are the
        // exception: an equal name doesn't mean an equal item there, so they are reused only if
        // they are the same shared sensor.
        if (counterpart && !replaces && (!isPrivateItem(*item) || isSameSharedSensor(*item, *counterpart)))
            return name = nameOfPresent(*item, counterpart);
        if (item->getTid() == TID_SCREEN_PAGES ||
            (item->getTid() == TID_SOURCE && CanSetupSignal(item).hidesLayout()))
            return name;
        const Component home = homeOf(*item, target);
        // An item without a home of its own isn't queued, and references to it keep its name.
        if (!home) return name;
        // For a chosen item this ends the import. An item that is merely needed is left out with a
        // warning, and the references to it keep their name.
        if (!canTakeComponent(item, target)) {
            const std::optional<int> port = findMissingCanPort(item, target);
            const String reason = port ? needsCanPort(name, *port) : notSupported(name);
            if (chosen.contains(item.get())) throw quor::Exception(reason);
            messages.push_back({quor::logging::Level::Warning, reason});
            return name;
        }

        // A message with a generated name takes over the name of the message with the same CAN ID,
        // or else gets a free name in the target's usual pattern. Other private items keep their
        // name if it is free; if "Fan" is taken, the new name starts with "Fan.". All other items
        // keep their name.
        if (const CanTransmitMsg message = unnamedMessage(*item); message && counterpart)
            name = counterpart->getString(VID_NAME);
        else if (message)
            name = freeName(TID_OUTPUT, name, CanTransmitMsg::usualNames(message.port()));
        else if (!replaces && isPrivateItem(*item))
            name = freeName(item->getTid(), name, {.prefix = name + "."});
        // The copy is made later, so the name is reserved now. Otherwise the next item could be
        // given the same one.
        takenNames.emplace(item->getTid(), name);
        copied.insert(item.get());
        // Clearing can remove the counterpart itself, if it is a signal in another place. It is
        // therefore tested again below, and a new item is made if it is gone.
        if (replaces && counterpart) clearPlace(*counterpart, *home);
        queue.push_back(
            {item, replaces && counterpart && counterpart->isValid() ? counterpart : nullptr, home});
        return name;
    }

    /// Returns the name of what the target has already. Whoever reads a number doesn't read the target's
    /// texts instead.
    static String nameOfPresent(const SetupItem& item, const Component& counterpart) {
        const Component number = getXref(*counterpart, RID_RAW_COMPANION);
        const bool isNumber = number && !isTextSensor(item.getReference(RID_SENSOR).get());
        return (isNumber ? number : counterpart)->getString(keyVidOf(item));
    }

    static bool isSameSharedSensor(const SetupItem& item, const SetupItem& counterpart) {
        // An automatic sensor doesn't count as shared even if it is equal, so it isn't reused for
        // another channel.
        return isSensorItem(item) && !item.getBool(VID_AUTO, false) && item.isEqual(counterpart);
    }

    // A new name must not be used in the source either, because the item that bears it there may
    // still be copied under that name. The wanted name is exempt, as it is the item's own.
    String freeName(uint16_t tid, const String& wanted, const NamePattern& others) const {
        return makeUniqueName({.prefix = others.prefix, .baseName = wanted}, [&](const String& name) {
            return takenNames.contains({tid, name}) || isNameTaken(target, tid, name) ||
                   (name != wanted && isNameTaken(source, tid, name));
        });
    }

    // Removes what an overwritten item would leave behind. A signal with another parent is removed
    // entirely, since its copy belongs elsewhere. A channel loses its input stages and its own
    // sensor, because the copy refers to others.
    static void clearPlace(SetupItem& counterpart, const SetupItem& home) {
        if (counterpart.getTid() == TID_SOURCE && counterpart.getParent().get() != &home)
            counterpart.remove();
        if (counterpart.getTid() != TID_OUTPUT) return;
        removeStages(counterpart, RID_INPUT);
        removeOwnSensor(counterpart);
    }

    /// Copies an item to a temporary store, and makes its references name the target's items.
    SetupItemAdaptor prepare(const Component& original, const Velmora5::Session& scratch) {
        SetupItemAdaptor copy = VM5_copyItem(original->storeItem(), scratch.root());
        if (!copy) throw quor::Exception(scratch.lastErrorString());
        // The copy has the same references in the same order, so both lists can be walked with one
        // index. They are taken before any name changes.
        const auto references = listStoredReferences(original->storeItem());
        const auto copies = listStoredReferences(copy.storeItem());
        for (size_t index = 0; index < references.size(); ++index) {
            const Component used = source.getItemOfHandle(references[index].target);
            // References within the item stay as they are, since their targets are copied along
            // with it.
            if (!used || used->isDescendantOf(*original)) continue;
            // This can queue further items, which is how everything that a component needs gets
            // into the target.
            const String name = plan(used);
            if (SetupItemAdaptor reference = copies[index].item; reference.hasValue(keyVidOf(*used)))
                reference.changeString(keyVidOf(*used), name);
        }
        leaveOtherInputs(copy, source.getDisplayType(), target.getDisplayType());
        return copy;
    }

    void copy(const Copy& job) {
        const Velmora5::Session scratch;
        SetupItemAdaptor prepared = prepare(job.original, scratch);
        // A copy that is renamed no longer stands for the original, so it gives up the identifier
        // in `VID_UUID_STR`.
        if (const auto name = names.find(job.original.get());
            name != names.end() && prepared.changeString(keyVidOf(*job.original), name->second))
            prepared.deleteValue(VID_UUID_STR);
        // An event refers to its source by a number that is valid in its own setup. The channel is
        // planned first, and its new name then yields the number that fits the target.
        if (job.original->getTid() == TID_KEYPAD_EVENT)
            prepared.insertValueT<uint8_t>(
                VID_KEY_ID, adoptEventKey(target, source, uint8_t(job.original->getInteger(VID_KEY_ID)),
                                          planEventSource(*job.original)));
        // The rules are adapted in the scratch store, so the target receives them in their final
        // form.
        if (job.original->getTid() == TID_LED_RULE)
            for (const String& loss :
                 adaptLedRules(scratch.root(), source.getDisplayType().id, target.getDisplayType().id))
                messages.push_back({quor::logging::Level::Warning, loss});
        if (job.original->getTid() == TID_OUTPUT) latchLosses.add(job.original.get(), prepared);
        // Channels are replaced by a new item, while other items are overwritten where they are.
        // An item without a place is added to its home, but on a page it is left out if an equal
        // one is there already.
        if (job.place && job.original->getTid() == TID_OUTPUT)
            replaceChannel(*job.place, prepared);
        else if (job.place)
            assignItem(*job.place, prepared);
        else if (job.home &&
                 (job.home->getTid() != TID_SCREEN_PAGES || !hasEqualChild(*job.home, prepared))) {
            const Component made = job.home->appendCopyOf(prepared);
            // Others may have waited for the text, which needs its number for them.
            if (const Component text = getXref(*made, RID_SENSOR_OUTPUT)) leaveNumberToUsers(*text);
        }
        // This must follow the copy, because `planMonitors` looks up the channel in the target and
        // relies on finding it.
        if (job.original->getTid() == TID_OUTPUT) planMonitors(*job.original);
    }

    /// Puts a new item in a channel's place. The old item would count as the same number with another name or
    /// scale: its readers would take it in the new units, and the numbers of the copy would be converted.
    static void replaceChannel(SetupItem& channel, const SetupItemAdaptor& copy) {
        // An equal channel stays untouched, along with everything that refers to it.
        if (channel.isEqual(copy)) return;
        const Component home = channel.getParent();
        // The parent and the position are noted before the removal, and the new item is moved
        // there, so the order of the channels is kept.
        const int place = channel.indexInGroup();
        channel.remove();
        home->appendCopyOf(copy)->moveTo(uint32_t(place));
    }

    static bool hasEqualChild(SetupItem& parent, const SetupItemAdaptor& wanted) {
        const auto& children = parent.getGroup(wanted.getTid())->items();
        return std::ranges::any_of(children, [&](const Component& child) { return child->isEqual(wanted); });
    }

    /// Plans the copies of a channel's buttons, events and monitor gauge.
    void planMonitors(const SetupItem& channel) {
        const Component shared = getPageItem(source, PAGE_ALL_SCREENS),
                        home = getPageItem(target, PAGE_ALL_SCREENS);
        for (const Component& reference : channel.getReferrers()) {
            const Component user = reference->getParent();
            const bool isMonitor = user->getTid() == TID_GAUGE && user->getInteger(VID_GAUGE) == GAUGE_HIDDEN;
            // Just hidden gauges and events on the page shared by all screens are taken. Those on
            // single pages belong to their page.
            if (user->getParent() != shared || !(isMonitor || user->getTid() == TID_KEYPAD_EVENT)) continue;
            // Several channels can lead to the same item, which is queued once.
            if (!copied.insert(user.get()).second) continue;
            // A channel that already has a monitor gauge in the target keeps it instead of getting
            // a second one.
            if (isMonitor && findMonitorGauge(*target.findChannelItem(names[&channel]))) continue;
            queue.push_back({user, nullptr, home});
        }
    }

    /// Plans to copy the channel that raises an event, and returns its new name; empty for buttons.
    String planEventSource(const SetupItem& event) {
        const String channel = channelOfEventKey(source, uint8_t(event.getInteger(VID_KEY_ID)));
        const Component found = channel.empty() ? nullptr : source.findChannelItem(channel);
        // If the source has no channel of that name, the name is passed on unchanged.
        return found ? plan(found) : channel;
    }

    void copyPage(uint16_t id) {
        ScreenPage* const place = target.part<Screen>().page(id);
        // `run` plans what a page needs without asking whether the target has the page, so a
        // missing one ends the import here.
        if (!place) throw quor::Exception(translate("This display has no screen %0.").arg(id));
        const ScreenPage& page = *source.part<Screen>().page(id);
        LibraryPageAssignment(page, *place).assign();
        gaugeLosses.addAll(page.item().get());
    }

    /// Switches the target's LEDs between rules and settings, to suit the component.
    void takeLedMode(const SetupItem& component) const {
        LEDSetup& leds = target.part<LEDSetup>();
        const bool isRule = component.getTid() == TID_LED_RULE;
        // If the source doesn't follow rules itself, its rules have no effect there, and the
        // target keeps its mode.
        if (isRule && !source.part<LEDSetup>().isRuleBased()) return;
        if (isRule != leds.isRuleBased())
            leds.changeType(isRule ? leds.layout().ruleGaugeType : leds.layout().ledGaugeType);
    }

    void tellSilencedLeds(const std::vector<Component>& components) const {
        // The first component that silences the LEDs decides the text, so there is one message at
        // most.
        const auto silencing = std::ranges::find_if(
            components, [this](const Component& component) { return silencesLeds(*component, target); });
        if (silencing == components.end()) return;
        messages.push_back({quor::logging::Level::Warning,
                            (*silencing)->getTid() == TID_LED_RULE
                                ? translate("The LEDs follow rules now, and no longer their former settings.")
                                : translate("The LEDs follow the imported settings now, not their rules.")});
    }

    Setup& source;
    Setup& target;
    TransferLog& messages;
    const TransferProgress& progress;
    GaugeLosses gaugeLosses;
    LatchLosses latchLosses;
    // The items that replace their counterpart instead of being matched with it. It is complete
    // before planning starts.
    std::set<const SetupItem*> chosen;
    // The items for which a copy was queued by `plan` or `planMonitors`. It prevents a second copy
    // and tells companions whether their primary channel is copied.
    std::set<const SetupItem*> copied;
    std::set<const SetupItem*> leftToPages;
    // The name in the target for each item that was planned. An entry also marks the item as dealt
    // with, whether or not it is copied.
    std::map<const SetupItem*, String> names;
    // The type and name of planned copies, which the target doesn't contain yet.
    std::set<std::pair<uint16_t, String>> takenNames;
    std::set<String> toldGroups;
    // This must be a deque: `copy` holds a reference to the first entry while planning appends
    // others, and `push_back` keeps such references valid here, unlike in a vector.
    std::deque<Copy> queue;
};

} // namespace

TransferLog copyComponents(const std::vector<Component>& components, Setup& target,
                           const TransferProgress& progress) {
    TransferLog messages;
    // The first component tells which setup is the source. The list must therefore not be empty
    // from here on, and all components must come from the same setup.
    if (components.empty()) return messages;
    if (target.getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import into a locked setup."));
    // The whole import is one step of the target, with all its changes.
    runAsStep(target, translate("Import Setup Components"), [&] {
        ComponentCopy(components.front()->getSetup(), target, messages, progress).run(components);
    });
    return messages;
}

Component findCounterpart(const SetupItem& component, const Setup& target) {
    const uint16_t tid = component.getTid();
    if (tid == TID_SCREEN_PAGES) return getPageItem(target, pageIdOf(component));
    // Gauges have a counterpart only if they are on the page shared by all screens, where they are
    // matched by their type. Gauges on single pages have none.
    if (tid == TID_GAUGE) {
        const Component shared = getPageItem(target, PAGE_ALL_SCREENS);
        if (!shared || component.getParent() != getPageItem(component.getSetup(), PAGE_ALL_SCREENS))
            return nullptr;
        return shared->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, uint16_t(component.getInteger(VID_GAUGE)));
    }
    // These types are matched without a name: the first item of the type is the counterpart.
    if (isInstanceBoundSensorType(tid) && tid != TID_COLOUR_GRADIENT)
        return target.getInfoItem()->itemAt(tid, 0);
    // A generated name says nothing about the content, so "the same message" means the same CAN ID
    // on the same port, and the name may differ.
    if (const CanTransmitMsg message = unnamedMessage(component)) {
        const std::vector<CanTransmitMsg> others = CanTransmitMsg::listOnPort(target, message.port());
        const auto same = std::ranges::find(others, message.canId(), &CanTransmitMsg::canId);
        return same == others.end() ? nullptr : same->item();
    }
    if (tid == TID_OUTPUT) {
        if (Component same = target.findChannelItem(component.getString(VID_NAME))) return same;
        // The target may have the channel only in converted units, under the name that the
        // companion has here. `removeOtherFamily` deals with such a match.
        const Component converted = getXref(component, RID_UNITS_COMPANION);
        return converted ? target.findChannelItem(converted->getString(VID_NAME)) : nullptr;
    }
    if (tid == TID_LED_RULE) {
        // The rules of all groups are searched, so the result can be in another group than the
        // original. `planLedRule` checks this.
        const std::vector<Component> rules = ledRulesOf(*target.getInfoItem());
        const auto same = std::ranges::find(rules, component.getString(VID_NAME),
                                            [](const Component& rule) { return rule->getString(VID_NAME); });
        return same == rules.end() ? nullptr : *same;
    }
    const uint16_t key = keyVidOf(component);
    // Sensors are looked up directly below the info item, and all other items in the whole tree.
    const Component home = isSensorItem(component) ? target.getInfoItem() : nullptr;
    return home ? home->findLocalUtf8(tid, key, component.getUtf8String(key))
                : target.getRoot()->findUtf8(tid, key, component.getUtf8String(key));
}

bool silencesLeds(const SetupItem& component, const Setup& target) {
    const auto here = target.findPart<LEDSetup>(), there = component.getSetup().findPart<LEDSetup>();
    if (!here || !there) return false;
    // LED settings silence the target if it follows rules and has some. A rule silences it if the
    // source follows rules and the target doesn't yet. Nothing else affects the LEDs.
    return component.getTid() == TID_GAUGE ? here->isRuleBased() && !ledRulesOf(*target.getInfoItem()).empty()
           : component.getTid() == TID_LED_RULE ? there->isRuleBased() && !here->isRuleBased()
                                                : false;
}

std::optional<int> findMissingCanPort(const Component& component, const Setup& target) {
    if (component->getTid() != TID_OUTPUT) return std::nullopt;
    // The port can follow from the channel itself or be stored as a value, and -1 stands for none.
    // With -1 and a stored 1 the result is 1, which is missing if the target has no second port.
    const int port =
        std::max(getCanPort(component),
                 component->hasValue(VID_CAN_PORT) ? int(component->getInteger(VID_CAN_PORT)) : -1);
    return port < 0 || getCanPortItem(target, port) ? std::nullopt : std::optional(port);
}

bool canTakeComponent(const Component& component, const Setup& target) {
    const DisplayTypeInfo &display = target.getDisplayType(),
                          &origin = component->getSetup().getDisplayType();
    switch (component->getTid()) {
        case TID_SCREEN_PAGES:
            return bool(getPageItem(target, pageIdOf(*component)));
        case TID_GAUGE:
            // LED settings apply to single LEDs, so both displays need the same number of them,
            // and the target needs a gauge to overwrite.
            return display.leds && origin.leds && display.leds->items.size() == origin.leds->items.size() &&
                   findCounterpart(*component, target);
        case TID_LED_RULE:
            return display.leds && origin.leds && display.leds->supports_led_rules;
        case TID_OUTPUT: {
            const Component sensor = component->getReference(RID_SENSOR);
            // A sensor type that the source's display doesn't support either is no obstacle, as
            // the channel had it there all the same.
            return (!sensor || display.supportsSensor(sensor->getTid()) ||
                    !origin.supportsSensor(sensor->getTid())) &&
                   !findMissingCanPort(component, target);
        }
        default:
            return true;
    }
}
