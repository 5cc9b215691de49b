#pragma once

#include <memory>

#include "can/transmit/can_transmit_import.h"
#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class CanIdEdit;
class CheckBox;
} // namespace qwx

/// Asks the user which channels a port is to send, and how. The dialog only ends with OK if the import is
/// possible. It doesn't write to the setup.
class AddCanTransmitChannelsDialog final : public qwx::Dialog {
  public:
    /// `target` is the message that gets the channels. If it is empty, new messages are made for them.
    AddCanTransmitChannelsDialog(wxWindow* parent, std::shared_ptr<Setup> setup, uint32_t port,
                                 CanTransmitMsg target);
    ~AddCanTransmitChannelsDialog() override;

    void accept() override;
    CanTransmitImport result() const;

    qwx::GenericModelEditor editor;
    qwx::DataBoundComboBox<CanTransmitType>* dataType = nullptr;
    qwx::DataBoundComboBox<quor::CanEndian>* byteOrder = nullptr;
    qwx::CheckBox* canFd = nullptr;
    qwx::CanIdEdit* startingId = nullptr; ///< null if there is a target

  private:
    using Item = quor::RCPtr<SetupItem>;

    wxSizer* createList();
    wxSizer* createOptions();
    void addChannels();

    const std::shared_ptr<Setup> setup;
    const uint32_t port;
    const CanTransmitMsg target;
    quor::VectorModel<Item, quor::FieldTraitsColumns<Item>> channels;
};
