#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

class Setup;

/// The stages of loading a setup, in their order. Other folders can add steps to each stage.
enum class SetupStage : uint8_t {
    SavedUnits, ///< before anything is kept up to date
    PredefinedChannels,
    ScreenGraphics,
    UnitPreferences,
    CanMessages,
    ChannelModel,
    GraphicModel,
    ScreenModel,
    Channels,
    GraphicInputs,
    Fonts,
    Screens,
    PreferredUnits, ///< runs again when the preferences change
    Leds,
    AlarmTriggers,
    LapTiming
};

using SetupStep = std::function<void(Setup&)>;

/// Adds a step to a stage for all setups. Steps for previews may run in any thread, so they must not use
/// windows or fonts of the toolkit.
void addSetupStep(SetupStage stage, SetupStep step);
/// Runs the steps of all stages from `first` to `last`, except for stages that the setup doesn't need.
void runSetupStages(Setup& setup, SetupStage first, SetupStage last);

/// Prepares the LED rules for saving, and returns the version of their format, 0 to 3.
using SavePreparation = std::function<uint8_t(Setup&)>;
void setSavePreparation(SavePreparation preparation);
/// Runs the preparation and returns its result, or 0 if no preparation has been set.
uint8_t prepareSaving(Setup& setup);

/// The objects that other folders have attached to a setup, one of each type. They are destroyed in reverse
/// order.
class SetupParts {
  public:
    SetupParts() = default;
    SetupParts(const SetupParts&) = delete;
    SetupParts& operator=(const SetupParts&) = delete;
    ~SetupParts() { clear(); }

    /// Attaches an object, and replaces one of the same type.
    template <class Part>
    Part& attach(std::shared_ptr<Part> part) {
        Part& attached = *part;
        put(typeid(Part), std::move(part));
        return attached;
    }
    /// Returns null if there is no object of this type.
    template <class Part>
    std::shared_ptr<Part> find() const {
        return std::static_pointer_cast<Part>(get(typeid(Part)));
    }
    void clear();

    [[noreturn]] static void throwMissing(const std::type_info& type);

  private:
    void put(std::type_index type, std::shared_ptr<void> part);
    std::shared_ptr<void> get(std::type_index type) const;

    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> parts;
};
