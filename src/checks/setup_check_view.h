#pragma once

#include "framework/models/model_proxy.h"
#include "setup/model/setup_check_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

namespace qwx {
class EmptyNotice;
}

/// Returns the text for an empty list of messages: there are no issues, or a locked setup can't be checked.
quor::String textWithoutMessages(const SetupCheckModel* model);

/// The messages of the setup that the view shows. Empty without a setup.
using SetupCheckModelProxy =
    quor::ModelAddTraits<quor::ModelProxyGet<SetupCheckModel>, SetupCheckModelTraits>;

/// A list of the messages of a setup, with a button that checks it again.
class SetupCheckView final : public qwx::Panel {
  public:
    explicit SetupCheckView(wxWindow* parent);

    /// Emitted when the user opens a message by a double click or Enter.
    const quor::Signal<const SetupLocation&> locationChosen;

    /// The model may be null, and may be destroyed before this view.
    void setModel(SetupCheckModel* model);
    qwx::AbstractModelGrid& grid() const { return editor.grid(); }
    /// Returns a setting that stores the widths of the columns and the sorting.
    std::shared_ptr<quor::SettingsProperty> gridStateSetting(const quor::String& key);

  private:
    void goTo(const quor::ModelIndex& shown);
    void recheck();

    SetupCheckModelProxy messages;
    qwx::GenericModelEditor editor;
    qwx::EmptyNotice* notice = nullptr;
};
