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

/// Asks which channels a port is to send, and how. It ends with OK only for an import that can be done, and
/// writes nothing itself.
class AddCanTransmitChannelsDialog final : public qwx::Dialog {
  public:
    /// Without a message to fill, the channels are for new ones.
    AddCanTransmitChannelsDialog(wxWindow* parent, std::shared_ptr<Setup> setup, uint32_t port,
                                 CanTransmitMsg target);
    ~AddCanTransmitChannelsDialog() override;

    void accept() override;
    CanTransmitImport result() const;

    qwx::GenericModelEditor editor;
    qwx::DataBoundComboBox<CanTransmitType>* dataType = nullptr;
    qwx::DataBoundComboBox<quor::CanEndian>* byteOrder = nullptr;
    qwx::CheckBox* canFd = nullptr;
    qwx::CanIdEdit* startingId = nullptr; ///< only for new messages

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
