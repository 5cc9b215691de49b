#pragma once

#include "framework/models/model_proxy.h"
#include "setup/model/setup_check_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

namespace qwx {
class EmptyNotice;
}

/// What there is to say of a setup without messages: a locked one can't be checked.
quor::String textWithoutMessages(const SetupCheckModel* model);

/// The messages of whichever setup a view shows; empty without one.
using SetupCheckModelProxy =
    quor::ModelAddTraits<quor::ModelProxyGet<SetupCheckModel>, SetupCheckModelTraits>;

/// Lists what is wrong in a setup, with a button that checks it anew.
class SetupCheckView final : public qwx::Panel {
  public:
    explicit SetupCheckView(wxWindow* parent);

    /// The user wants to see what a message is about: by a double click or Enter.
    const quor::Signal<const SetupLocation&> locationChosen;

    /// May be null, and may die first.
    void setModel(SetupCheckModel* model);
    qwx::AbstractModelGrid& grid() const { return editor.grid(); }
    /// Remembers the columns' widths and the sorting.
    std::shared_ptr<quor::SettingsProperty> gridStateSetting(const quor::String& key);

  private:
    void goTo(const quor::ModelIndex& shown);
    void recheck();

    SetupCheckModelProxy messages;
    qwx::GenericModelEditor editor;
    qwx::EmptyNotice* notice = nullptr;
};
