/*
 * Divides the panel's work between fitting the controls to a display type, filling them from the
 * setup and writing them back. The constructor creates the controls in the order of their
 * declaration, which also forms the radio groups, so members can't be reordered freely.
 */
#pragma once

#include "features/panels/device_setup_panel.h"
#include "framework/base/can_id.h"

class KeptUnitsLabel;
namespace qwx {
class CanIdEdit;
class RadioButton;
} // namespace qwx

/// The page "Page Select": what selects the display's page, and where the states of its buttons come from.
class PageSelectSetupPanel final : public DeviceSetupPanel {
  public:
    explicit PageSelectSetupPanel(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    void layOut();
    void bindControls();
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;
    void showNumbering(const DisplayTypeInfo& display, bool isOneBased);
    void chooseChannel();
    void apply();

    qwx::Label* const info;
    qwx::RadioButton* const byAnalogue;
    qwx::RadioButton* const byChannel;
    ChannelPicker* const channel;
    KeptUnitsLabel* const units;
    qwx::RadioButton* const byCan;
    qwx::CanIdEdit* const pageId;
    // What `showValues` last left in `pageId`; tells whether the user typed over the default.
    quor::CanId shownPageId;
    qwx::RadioButton* const zeroBased;
    qwx::RadioButton* const oneBased;
    qwx::RadioButton* const buttonsByInput;
    qwx::RadioButton* const buttonsByCan;
    qwx::CanIdEdit* const buttonId;
    qwx::RadioButton* const firstPort;
    qwx::RadioButton* const secondPort;
    // Both sections are null until `layOut` has built them.
    wxSizer* buttonSection = nullptr;
    wxSizer* portSection = nullptr;
};
