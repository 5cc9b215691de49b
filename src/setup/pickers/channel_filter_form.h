#pragma once

#include <wx/recguard.h>

#include "setup/pickers/channel_filter_models.h"
#include "widgets/properties/properties.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
class ModelComboBox;
class PropertyForm;
class Splitter;
} // namespace qwx

/// Shows the kind and the settings of a filter, and lets the user change both.
class ChannelFilterForm final : public qwx::Panel, private SetupUpdateListener {
  public:
    enum class KindsIn { List, ComboBox };
    enum class Store { AtOnce, OnRequest };

    ChannelFilterForm(wxWindow* parent, KindsIn place, Store when = Store::AtOnce);
    ~ChannelFilterForm() override;

    /// Emitted when the user has changed the filter.
    const quor::Signal<> edited;

    /// Sets a filter of a chain. Null shows nothing.
    void setFilter(const InputModifierChain& chain, const quor::RCPtr<SetupItem>& filter);
    const quor::RCPtr<SetupItem>& getFilter() const { return params.item; }
    /// Writes the settings in the form to the setup. Throws if that fails.
    void store();

    /// Returns the splitter between the list of kinds and the settings. Null if the kinds are in a combo box.
    qwx::Splitter* splitter() const { return panes; }

  private:
    void createList();
    void createComboBox();
    void onEndUpdate(bool hadEvents) override;
    void listenTo(const quor::RCPtr<SetupItem>& filter);
    void showKind(const ChannelFilter::Type* type);
    void showSettings();
    void onKindChosen(const ChannelFilter::Type* type);
    void onChanged();
    void reload();

    const Store storing;
    ChannelFilter::TypeModel kinds;
    InputModifierChain chain;
    ChannelFilter::Params params;
    const ChannelFilter::Type* kind = nullptr;
    Properties properties;
    std::weak_ptr<Setup> setup;
    qwx::Splitter* panes = nullptr;
    qwx::AbstractModelGrid* list = nullptr; // null if there is a combo box instead
    qwx::ModelComboBox* comboBox = nullptr;
    qwx::PropertyForm* settings = nullptr;
    wxRecursionGuardFlag updating = 0;
};
