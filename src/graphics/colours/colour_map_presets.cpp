/*
 * Stores the shared gradients as items below the setup's info item and finds them by walking that
 * list. Changes run inside `runAsStep` with a text that names the preset. A user points to a
 * preset through a reference item, so finding users and deleting a preset both go from the
 * reference to its parent. Before a preset is removed, `withoutPreset` gives its users a gradient
 * of their own.
 */
#include "graphics/colours/colour_map_presets.h"

#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::String;
using quor::translate;

std::vector<ColourMapPresets::Item> ColourMapPresets::list() const {
    const Item info = setup.getInfoItem();
    std::vector<Item> presets;
    // Of three gradients, those at 1 and 2 are returned. Without an info item the list is empty.
    for (uint32_t index = 1; info && index < info->itemCount(TID_COLOUR_GRADIENT); ++index)
        presets.push_back(info->itemAt(TID_COLOUR_GRADIENT, index));
    return presets;
}

ColourMapPresets::Item ColourMapPresets::find(const String& name) const {
    const Item info = setup.getInfoItem();
    // The search starts at 0, unlike in `list`, so the dialog also treats the name of the first
    // gradient as taken.
    for (uint32_t index = 0; info && index < info->itemCount(TID_COLOUR_GRADIENT); ++index) {
        const Item preset = info->itemAt(TID_COLOUR_GRADIENT, index);
        if (preset->getString(VID_NAME) == name) return preset;
    }
    return nullptr;
}

std::vector<String> ColourMapPresets::userNames(const SetupItem& preset) {
    std::vector<String> names;
    // Each reference adds a name, so an item that refers to the preset twice appears twice.
    for (const Item& reference : preset.getReferrers()) {
        const Item user = reference->getParent();
        const String name = user->getString(VID_NAME);
        // A gauge's fill has no name of its own.
        names.push_back(name.empty() ? user->getParent()->getString(VID_NAME) : name);
    }
    return names;
}

ColourMapPresets::Item ColourMapPresets::create(const String& name, const ColourGradient& gradient) const {
    return runAsStep(setup, translate("New Colour Gradient Preset (%0)").arg(name), [&] {
        const Item preset = setup.getInfoItem()->appendItem(TID_COLOUR_GRADIENT);
        preset->setString(VID_NAME, name);
        gradient.writePresetItem(preset.get());
        return preset;
    });
}

void ColourMapPresets::modify(SetupItem& preset, const ColourGradient& gradient) const {
    runAsStep(setup, translate("Modified Colour Gradient Preset (%0)").arg(preset.getString(VID_NAME)),
              [&] { gradient.writePresetItem(&preset); });
}

void ColourMapPresets::rename(SetupItem& preset, const String& name) const {
    // The text is built before the step runs, so it contains the old name.
    runAsStep(setup, translate("Rename Colour Gradient Preset (%0)").arg(preset.getString(VID_NAME)),
              [&] { preset.setName(name); });
}

void ColourMapPresets::remove(SetupItem& preset) const {
    runAsStep(setup, translate("Delete Colour Gradient Preset (%0)").arg(preset.getString(VID_NAME)), [&] {
        const Item first = setup.getInfoItem()->itemAt(TID_COLOUR_GRADIENT, 0);
        for (const Item& reference : preset.getReferrers()) {
            const Item user = reference->getParent();
            ColourGradient gradient;
            gradient.readFromItem(user.get());
            // The preset's range and stops are read here, so the removal has to wait until the
            // loop is done.
            withoutPreset(gradient, preset).writeToItem(user.get());
            // Former users refer to the first gradient again, or to nothing if that is the one
            // being deleted.
            user->setReference(RID_SENSOR, first.get() == &preset ? nullptr : first);
        }
        preset.remove();
    });
}

ColourGradient withoutPreset(ColourGradient gradient, SetupItem& preset) {
    ColourGradient shared;
    shared.readPresetItem(&preset);
    // An own range of 0 to 100 with a preset of 20 to 80 becomes 20 to 80 if the preset's range
    // was in use; otherwise it stays at 0 to 100 and `useGaugeRange` is kept.
    if (gradient.usePresetRange) {
        gradient.start = shared.start;
        gradient.end = shared.end;
        gradient.usePresetRange = gradient.useGaugeRange = false;
    }
    gradient.stops = shared.stops;
    gradient.setStyle(ColourGradient::Style::Custom);
    return gradient;
}
