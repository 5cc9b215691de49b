/*
 * Builds the tree from which the user picks parts of a setup to copy, and keeps its check boxes
 * consistent. listComponents sorts the items into folders, and the constructor turns each folder
 * that isn't empty into a node, after tellStatus has rated the items against the target, if there
 * is one. Changes of the check boxes arrive in setValue, which carries a folder's mark to its
 * members and derives it from them again. checkedComponents then reads the marks of the members
 * alone.
 */
#include "exchange/components/transfer_model.h"

#include <array>

#include "can/receive/can_setup_signal.h"
#include "exchange/components/component_copy.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_setup.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

// The enumerators index both transferFolderNames and TransferFolders, so a new folder needs its
// name at the same position. Their order is also that of the folders in the tree.
enum TransferFolder { Screens, Channels, CanReceive, CanTransmit, Images, ImageSelectors, Leds };
constexpr std::array transferFolderNames{"Screens", "Channels",        "CAN Receive", "CAN Transmit",
                                         "Images",  "Image Selectors", "LEDs"};
using TransferFolders = std::array<std::vector<TransferNode>, transferFolderNames.size()>;

// Returns nothing for a channel that isn't offered. The type of the sensor decides first, then the
// input that is left when modifiers are skipped. Channels is the folder for all whose input isn't
// a TID_SOURCE or that have no CAN port.
std::optional<TransferFolder> folderOfChannel(const quor::RCPtr<SetupItem>& channel) {
    if (channel->getTid() != TID_OUTPUT || channel->isPredefined() || channel->getBool(VID_AUTO, false) ||
        getXref(*channel, RID_SENSOR_OUTPUT) || isProtectedModelTransmit(*channel))
        return std::nullopt; // companions go with their channel
    const auto sensor = channel->getReference(RID_SENSOR);
    const uint16_t kind = sensor ? sensor->getTid() : 0;
    if (kind == TID_CAN_OUTPUT_SSR || kind == TID_CAN_TRANSMIT || kind == TID_CAN_TX_WAKEUP)
        return CanTransmit;
    if (kind == TID_BITMAP_SEL) return ImageSelectors;
    const auto input = InputModifierChain::skipModifiers(channel->getReference(RID_INPUT));
    if (!input || input->getTid() != TID_SOURCE || getCanPort(channel) < 0) return Channels;
    // A received signal that hides its layout is left out altogether, rather than listed as an
    // ordinary channel.
    return CanSetupSignal(input).hidesLayout() ? std::nullopt : std::optional(CanReceive);
}

/// True if the item is as in a new setup. Copying it would only undo the user's changes in the target.
bool isAsInNewSetups(const SetupItem& item) {
    // An item without a counterpart in the default setup counts as the user's own work.
    const auto usual = findCounterpart(item, *item.getSetup().getDefaultSetup());
    return usual && item.isEqual(*usual);
}

// If the channel has a cross reference for RID_UNITS_COMPANION, the name comes from the item found
// there and not from the channel itself.
String knownName(const SetupItem& channel) {
    const auto converted = getXref(channel, RID_UNITS_COMPANION);
    return (converted ? *converted : channel).getString(VID_NAME);
}

void listLeds(Setup& source, std::vector<TransferNode>& nodes) {
    const auto leds = source.findPart<LEDSetup>();
    if (!leds) return;
    // The gauge is offered only while the LEDs aren't rule based. The rules below are listed
    // without a comparison with the default setup.
    if (const auto gauge = leds->ledGauge(); gauge && !leds->isRuleBased() && !isAsInNewSetups(*gauge))
        nodes.push_back({gauge, translate("LEDs and Shift Lights")});
    for (const auto& rule : ledRulesOf(*source.getInfoItem()))
        nodes.push_back({rule, rule->getString(VID_NAME)});
}

TransferFolders listComponents(Setup& source) {
    TransferFolders folders;
    // The folders are all empty here, so the tree of a locked setup has no rows.
    if (source.getSetupKind() == Setup::Kind::Locked) return folders;
    const Screen& screen = source.part<Screen>();
    for (const uint16_t id : screen.pageIds())
        if (const ScreenPage& page = *screen.page(id); !isAsInNewSetups(*page.item()))
            folders[Screens].push_back({page.item(), page.displayName()});
    for (const auto& channel : getChannelItems(source))
        if (const auto folder = folderOfChannel(channel); folder && !isAsInNewSetups(*channel))
            folders[*folder].push_back({channel, knownName(*channel)});
    for (const auto& picture : source.getGroup(TID_BITMAP)->items())
        folders[Images].push_back({picture, quor::fileName(picture->getString(VID_FILE_NAME))});
    listLeds(source, folders[Leds]);
    return folders;
}

void tellStatus(TransferNode& node, const Setup& target) {
    node.isChecked = node.isAvailable = canTakeComponent(node.item, target);
    const auto existing = findCounterpart(*node.item, target);
    // A counterpart that is still as in a new setup holds no work of the user, so taking its place
    // is shown as "New".
    const bool replacesWork = (existing && !isAsInNewSetups(*existing)) || silencesLeds(*node.item, target);
    const std::optional<int> missingPort = findMissingCanPort(node.item, target);
    // The first case that applies wins, so a missing port is told before the general reason. Ports
    // count from 0 here but from 1 in the text: a missing port 1 reads "Needs CAN port 2".
    node.status = missingPort         ? translate("Needs CAN port %0").arg(*missingPort + 1).text()
                  : !node.isAvailable ? translate("Not supported by this display")
                  : replacesWork      ? translate("Replaces existing")
                                      : translate("New");
}

} // namespace

TransferTraits::TransferTraits() {
    Column& component = columns.emplace_back();
    component.text = translate("Component");
    component.flags = quor::ModelFlag::CheckBox;
    component.textGetter = [](const TransferNode& node) { return node.text; };
    component.bindCheck([](const TransferNode& node) { return quor::Variant(int32_t(node.isChecked)); },
                        [](TransferNode& node, const quor::Variant& value) {
                            // An unavailable node stays unchecked whatever value comes in, and the
                            // change still counts as handled.
                            node.isChecked = node.isAvailable && value.toBool();
                            return true;
                        });

    Column& status = columns.emplace_back();
    status.text = translate("Status");
    status.textGetter = [](const TransferNode& node) { return node.status; };
}

TransferModel::TransferModel(Setup& source, const Setup* target) {
    TransferFolders folders = listComponents(source);
    for (size_t kind = 0; kind < folders.size(); ++kind) {
        if (folders[kind].empty()) continue;
        // The null item marks the node as a folder, and setValue relies on it.
        Node* const folder = appendNode({nullptr, translate(transferFolderNames[kind])});
        for (TransferNode& node : folders[kind]) {
            // Has to come before the node is copied into the tree. Without a target, the node
            // keeps its defaults: checked, available and with no status.
            if (target) tellStatus(node, *target);
            appendNode(node, folder);
        }
        folder->value.isChecked = std::ranges::any_of(folders[kind], &TransferNode::isChecked);
    }
}

std::vector<quor::RCPtr<SetupItem>> TransferModel::checkedComponents() const {
    std::vector<quor::RCPtr<SetupItem>> items;
    // Only the second level is read, as folders have no item to copy. Items that are no longer
    // valid are left out, though the tree may still list them.
    for (int kind = 0; kind < root()->childCount(); ++kind)
        for (int row = 0; row < root()->child(kind)->childCount(); ++row)
            if (const TransferNode& node = root()->child(kind)->child(row)->value;
                node.isChecked && node.item->isValid())
                items.push_back(node.item);
    return items;
}

bool TransferModel::setValue(const quor::ModelIndex& index, quor::ValueRole role,
                             const quor::Variant& value) {
    // The base class stores the value first. If it refuses, no other node is touched.
    if (!nodeOf(index) || !TTreeModel::setValue(index, role, value)) return false;
    Node* const node = nodeOf(index);
    Node* const folder = node->value.item ? node->parent() : node;
    bool isAnyChecked = false;
    for (int row = 0; row < folder->childCount(); ++row) {
        TransferNode& member = folder->child(row)->value;
        // Only a change of the folder itself reaches the members. If a member was changed, the
        // loop just gathers the marks.
        if (node == folder) member.isChecked = member.isAvailable && folder->value.isChecked;
        isAnyChecked |= member.isChecked;
    }
    // Derived anew in both cases. If a folder is checked whose members are all unavailable, it
    // ends up unchecked again; if one of three members stays checked, so does the folder.
    folder->value.isChecked = isAnyChecked;
    notifyChanged();
    return true;
}
