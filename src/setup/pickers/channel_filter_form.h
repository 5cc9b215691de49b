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

/// Shows what kind a filter is and how it is set, and lets the user change both.
class ChannelFilterForm final : public qwx::Panel, private SetupUpdateListener {
  public:
    enum class KindsIn { List, ComboBox };
    enum class Store { AtOnce, OnRequest };

    ChannelFilterForm(wxWindow* parent, KindsIn place, Store when = Store::AtOnce);
    ~ChannelFilterForm() override;

    /// The user has changed the filter.
    const quor::Signal<> edited;

    /// A filter of a chain; null shows nothing.
    void setFilter(const InputModifierChain& chain, const quor::RCPtr<SetupItem>& filter);
    const quor::RCPtr<SetupItem>& getFilter() const { return params.item; }
    /// Writes what the form shows into the setup. Throws when that fails.
    void store();

    /// Between the list of kinds and their settings. Null for the combo box.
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
    qwx::AbstractModelGrid* list = nullptr; // or else there is a combo box
    qwx::ModelComboBox* comboBox = nullptr;
    qwx::PropertyForm* settings = nullptr;
    wxRecursionGuardFlag updating = 0;
};
