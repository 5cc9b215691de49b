#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

class Setup;

/// Where loading a setup gives other folders their turn, in this order.
enum class SetupStage : uint8_t {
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
    PreferredUnits, ///< comes again whenever the preferences change; left out while they aren't applied
    Leds,
    AlarmTriggers,
    LapTiming
};

using SetupStep = std::function<void(Setup&)>;

/// Adds what a folder does at a stage of every setup, at program start. No lambda or function is added twice.
/// Previews are opened by any thread: a step for them touches no windows and no fonts of the toolkit.
void addSetupStep(SetupStage stage, SetupStep step);
/// Does all that was added for the stages from the first to the last one, as far as the setup needs it.
void runSetupStages(Setup& setup, SetupStage first, SetupStage last);

/// Prepares the LED rules for the file and answers their format, 0 to 3. Called before each save.
using SavePreparation = std::function<uint8_t(Setup&)>;
void setSavePreparation(SavePreparation preparation);
/// 0 when nobody prepares anything.
uint8_t prepareSaving(Setup& setup);

/// What other folders have attached to a setup, one object of each type. The newest is destroyed first.
class SetupParts {
  public:
    SetupParts() = default;
    SetupParts(const SetupParts&) = delete;
    SetupParts& operator=(const SetupParts&) = delete;
    ~SetupParts() { clear(); }

    /// Replaces an object of the same type.
    template <class Part>
    Part& attach(std::shared_ptr<Part> part) {
        Part& attached = *part;
        put(typeid(Part), std::move(part));
        return attached;
    }
    /// Null when there is none.
    template <class Part>
    std::shared_ptr<Part> find() const {
        return std::static_pointer_cast<Part>(get(typeid(Part)));
    }
    void clear();

    /// Throws quor::InternalException: the part isn't there yet.
    [[noreturn]] static void throwMissing(const std::type_info& type);

  private:
    void put(std::type_index type, std::shared_ptr<void> part);
    std::shared_ptr<void> get(std::type_index type) const;

    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> parts;
};
