#include "setup/model/setup_parts.h"

#include <algorithm>
#include <iterator>
#include <map>

#include <boost/core/demangle.hpp>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "setup/model/setup.h"

namespace {

using Use = SetupStageInfo::Use;

constexpr SetupStageInfo stages[] = {
    {SetupStage::PredefinedChannels, "", Use::OnlyInNewSetups},
    {SetupStage::ScreenGraphics, "", Use::Always},
    {SetupStage::ChannelModel, "SetupModel: create channel model", Use::Always},
    {SetupStage::GraphicModel, "SetupModel: create graphic model", Use::Always},
    {SetupStage::ScreenModel, "SetupModel: create screen model", Use::Always},
    {SetupStage::Channels, "SetupModel: load channels", Use::Always},
    {SetupStage::GraphicInputs, "SetupModel: load graphic inputs", Use::Always},
    {SetupStage::Fonts, "SetupModel: Load Fonts", Use::Always},
    {SetupStage::Screens, "SetupModel: load screens", Use::Always},
    {SetupStage::UnitPreferences, "SetupModel: applyUnitPreferences", Use::NotInPreviews},
    {SetupStage::Leds, "", Use::Always},
    {SetupStage::AlarmTriggers, "", Use::Always},
    {SetupStage::LapTiming, "", Use::NotInPreviews},
    {SetupStage::Tags, "", Use::NotInPreviews},
};

std::multimap<SetupStage, SetupStep>& steps() {
    static std::multimap<SetupStage, SetupStep> all;
    return all;
}

SavePreparation& savePreparation() {
    static SavePreparation preparation;
    return preparation;
}

bool isNeeded(const SetupStageInfo& stage, const Setup& setup) {
    const Setup::OpenMode mode = setup.getOpenMode();
    const bool isNew = mode == Setup::OpenMode::New || mode == Setup::OpenMode::NewFromDialog;
    switch (stage.use) {
        case Use::NotInPreviews:
            return mode != Setup::OpenMode::Preview;
        case Use::OnlyInNewSetups:
            return isNew;
        case Use::Always:
            break;
    }
    return true;
}

} // namespace

const SetupStageInfo& setupStageInfo(SetupStage stage) {
    return stages[static_cast<size_t>(stage)];
}

void addSetupStep(SetupStage stage, SetupStep step) {
    steps().emplace(stage, std::move(step));
}

void runSetupStages(Setup& setup, SetupStage first, SetupStage last) {
    for (const SetupStageInfo& stage : stages) {
        if (stage.stage < first || stage.stage > last || !isNeeded(stage, setup)) continue;
        if (!stage.logLine.empty()) quor::logging::Log::writeInfo(stage.logLine);
        const auto [begin, end] = steps().equal_range(stage.stage);
        for (auto step = begin; step != end; ++step) step->second(setup);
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
        // A part may still ask for those before it while it is destroyed.
        const std::shared_ptr<void> last = std::move(parts.back().second);
        parts.pop_back();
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
