#include "setup/model/setup_parts.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string_view>

#include <boost/core/demangle.hpp>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/services/work_pauses.h"
#include "setup/model/setup.h"
#include "setup/model/unit_preferences.h"

namespace {

struct StageInfo {
    SetupStage stage;
    std::string_view logLine; ///< empty if the stage isn't logged
    bool isForPreviews;       ///< true if previews need the stage too
};

constexpr StageInfo stages[] = {
    {SetupStage::SavedUnits, "", true},
    {SetupStage::PredefinedChannels, "", false},
    {SetupStage::ScreenGraphics, "", true},
    {SetupStage::UnitPreferences, "SetupModel: create unit preferences", false},
    {SetupStage::CanMessages, "", false},
    {SetupStage::ChannelModel, "SetupModel: create channel model", true},
    {SetupStage::GraphicModel, "SetupModel: create graphic model", true},
    {SetupStage::ScreenModel, "SetupModel: create screen model", true},
    {SetupStage::Channels, "SetupModel: load channels", true},
    {SetupStage::GraphicInputs, "SetupModel: load graphic inputs", true},
    {SetupStage::Fonts, "SetupModel: Load Fonts", true},
    {SetupStage::Screens, "SetupModel: load screens", true},
    {SetupStage::PreferredUnits, "SetupModel: applyUnitPreferences", false},
    {SetupStage::Leds, "", true},
    {SetupStage::AlarmTriggers, "", true},
    {SetupStage::LapTiming, "", false},
};

static_assert(std::ranges::is_sorted(stages, {}, &StageInfo::stage) &&
              std::size(stages) == static_cast<size_t>(SetupStage::LapTiming) + 1);

void makeUnitPreferences(Setup& setup) {
    UnitPreferences& preferences = setup.attach(std::make_shared<UnitPreferences>(setup));
    if (setup.getOpenMode() == Setup::OpenMode::New) preferences.setAutoApply(true);
}

std::multimap<SetupStage, SetupStep>& steps() {
    static std::multimap<SetupStage, SetupStep> all{{SetupStage::UnitPreferences, makeUnitPreferences}};
    return all;
}

/// True if both are the same lambda or function. Each lambda has its own type, but functions share one type.
bool isSameStep(const SetupStep& one, const SetupStep& other) {
    using Function = void (*)(Setup&);
    if (one.target_type() != other.target_type()) return false;
    return !one.target<Function>() || *one.target<Function>() == *other.target<Function>();
}

bool isNeeded(const Setup& setup, const StageInfo& stage) {
    if (setup.getOpenMode() == Setup::OpenMode::Preview && !stage.isForPreviews) return false;
    return stage.stage != SetupStage::PreferredUnits || setup.part<UnitPreferences>().isActive();
}

SavePreparation& savePreparation() {
    static SavePreparation preparation;
    return preparation;
}

} // namespace

void addSetupStep(SetupStage stage, SetupStep step) {
    const auto [begin, end] = steps().equal_range(stage);
    if (std::none_of(begin, end, [&](const auto& known) { return isSameStep(known.second, step); }))
        steps().emplace(stage, std::move(step));
}

void runSetupStages(Setup& setup, SetupStage first, SetupStage last) {
    for (const StageInfo& stage : stages) {
        if (stage.stage < first || stage.stage > last || !isNeeded(setup, stage)) continue;
        if (!stage.logLine.empty()) quor::logging::Log::writeInfo(stage.logLine);
        const auto [begin, end] = steps().equal_range(stage.stage);
        for (auto step = begin; step != end; ++step) {
            quor::WorkPauses::pause();
            step->second(setup);
        }
    }
}

void setSavePreparation(SavePreparation preparation) {
    savePreparation() = std::move(preparation);
}

uint8_t prepareSaving(Setup& setup) {
    return savePreparation() ? savePreparation()(setup) : 0;
}

void SetupParts::clear() {
    while (!parts.empty()) {
        // Takes the part out before it is destroyed, as its destructor may still use the earlier parts.
        const std::shared_ptr<void> last = std::move(parts.back().second);
        parts.pop_back();
        quor::WorkPauses::pause();
    }
}

void SetupParts::throwMissing(const std::type_info& type) {
    throw quor::InternalException(boost::core::demangle(type.name()) + " not created yet.");
}

void SetupParts::put(std::type_index type, std::shared_ptr<void> part) {
    std::erase_if(parts, [&](const auto& each) { return each.first == type; });
    parts.emplace_back(type, std::move(part));
}

std::shared_ptr<void> SetupParts::get(std::type_index type) const {
    const auto found =
        std::ranges::find(parts, type, &std::pair<std::type_index, std::shared_ptr<void>>::first);
    return found == parts.end() ? nullptr : found->second;
}
