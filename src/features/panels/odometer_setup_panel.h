#pragma once

#include <map>

#include "features/panels/device_setup_panel.h"
#include "features/panels/trip_inputs.h"

class ChannelEditorPage;
enum class ScalingKind : uint8_t;
namespace qwx {
class ModelComboBox;
class PageContainer;
} // namespace qwx

/// The page "Speed / Odometer": the inputs of the predefined channels for speed, distance and fuel, and the
/// settings of one trip.
class OdometerSetupPanel final : public DeviceSetupPanel {
  public:
    explicit OdometerSetupPanel(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    ChannelPicker* createInput(const char* key, TripInputs::Input input);
    void layOut();
    void showValues(Setup& setup) override;
    void leaveSetup() override;
    void showTrips(std::vector<TripChannel> present);
    void showChosenTrip();
    /// Returns null for a kind that no trip has.
    ChannelEditorPage* pageFor(ScalingKind kind);

    std::map<TripInputs::Input, ChannelPicker*> inputs;
    TripChannelModel trips;
    qwx::ModelComboBox* tripChoice = nullptr;
    qwx::PageContainer* editors = nullptr;
    std::map<ScalingKind, ChannelEditorPage*> pages;
    std::vector<wxWindow*> tripControls;
    int chosenRow = 0; // kept while the list is rebuilt
    bool isListing = false;
};
