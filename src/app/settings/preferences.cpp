/*
 * Fills a property model with editable entries for the program's preferences. Each entry joins
 * translated texts, a policy for editing the value, and an accessor that reads and writes the
 * value where it lives, so this code keeps no copy. The tooltip times live in the tooltip service;
 * the other accessors reach the settings through a getter and a setter. What the accessors refer
 * to must stay valid as long as the properties.
 */
#include "app/settings/preferences.h"

#include "can/ports/clear_capture_setting.h"
#include "exchange/auto_save_options.h"
#include "framework/base/translate.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/property_model.h"
#include "widgets/properties/real_property_policy.h"

using quor::ChoicePolicy;
using quor::ISettings;
using quor::YesNoPolicy;

namespace {

/// Adds preferences under one heading.
class PreferenceGroup {
  public:
    // The name goes in untranslated, so it identifies the heading in any language; only the label
    // is translated.
    PreferenceGroup(quor::PropertyModel& model, const char* name, const char* label)
        : model(model), heading(model.getOrAddCategory(name, quor::translate(label))) {}

    // T comes from the accessor, and the policy has to suit it: a list of choices for an enum, yes
    // or no for a switch, a real number for seconds.
    template <class T, class Policy>
    void add(const char* name, const char* label, const char* description, quor::PropertyAccessor<T> accessor,
             const Policy& policy) {
        auto texts = std::make_shared<const quor::PropertyDescription>(name, quor::translate(label),
                                                                       quor::translate(description));
        model.addProperty(quor::makeAccessorProperty(std::move(accessor), std::move(texts), policy), heading);
    }

  private:
    quor::PropertyModel& model;
    quor::PropertyCategory* const heading;
};

/// Accesses a preference that the settings keep under a key.
template <class T>
quor::PropertyAccessor<T> stored(ISettings& settings, T (*get)(const ISettings&),
                                 void (*set)(ISettings&, T)) {
    // Both lambdas outlive this call, so they capture the function pointers by value and the
    // settings by reference. T is deduced from the getter and the setter, so both must use the
    // same type.
    return quor::objectAccessor(
        &settings, [&settings, get] { return get(settings); },
        [&settings, set](const T& value) { set(settings, value); });
}

// Callers must name the type, as in choices<When>(...), because it can't be deduced from nested
// braces. The pairs keep their order, so the first label is the first choice.
template <class Choice>
ChoicePolicy<Choice> choices(std::initializer_list<std::pair<const char*, Choice>> labels) {
    typename ChoicePolicy<Choice>::Choices translated;
    for (const auto& [label, choice] : labels) translated.emplace_back(quor::translate(label), choice);
    return ChoicePolicy<Choice>(std::move(translated));
}

void addConfirmations(ISettings& settings, quor::PropertyModel& model) {
    PreferenceGroup group(model, "confirmations", "Confirmations");
    group.add(
        "ConfirmClearCanCapture", "Confirm Clear CAN Capture",
        "Ask before clearing a CAN port's captured messages and activity counters, and before closing the "
        "program loses them. Set to Yes to restore the confirmation prompt.",
        stored(settings, confirmClearCanCapture, setConfirmClearCanCapture), YesNoPolicy());
}

// Sets just the default, such as 0.5 for the dwell time. The unit appears only in the labels, as
// "[s]".
quor::RealPropertyPolicy seconds(double defaultValue) {
    quor::RealPropertyPolicy policy;
    policy.defaultValue = defaultValue;
    return policy;
}

void addToolTips(quor::PropertyModel& model) {
    using Service = qwx::ToolTipService;
    // The service is one shared instance, so this group needs no settings, and a new time reaches
    // the service without a further step.
    auto* const service = &Service::instance();
    PreferenceGroup group(model, "tooltips", "Tooltips");
    group.add("tooltip_dwell", "Tooltip Dwell Time [s]",
              "The time in seconds that the mouse must dwell over a control before the tooltip is displayed.",
              quor::objectAccessor(service, &Service::dwellTime, &Service::setDwellTime), seconds(0.5));
    group.add("tooltip_show", "Tooltip Show Time [s]",
              "The time in seconds that the tooltips are shown for.  Set to 0 to disable tooltips.",
              quor::objectAccessor(service, &Service::showTime, &Service::setShowTime), seconds(5));
}

void addAutoSave(ISettings& settings, quor::PropertyModel& model) {
    PreferenceGroup group(model, "auto_save_locked_setups", "Locked Setup Auto Save");
    using When = AutoSaveLockedSetup;
    // The setter receives the enumerator that is paired with a label, so translating or rewording
    // the label doesn't change the value that is set.
    group.add("auto_save_locked_setup", "Auto Save",
              "Automatically save locked setup, e.g. for external simulators / scrutineering.",
              stored(settings, autoSaveLockedSetup, setAutoSaveLockedSetup),
              choices<When>({{"Never", When::Never},
                             {"On Save", When::OnSave},
                             {"When Programming", When::WhenProgramming}}));
    using Naming = AutoSaveLockedSetupNaming;
    group.add("auto_save_locked_setup_naming", "Auto Save Naming",
              "Controls the way that auto-saved locked setups are named",
              stored(settings, autoSaveLockedSetupNaming, setAutoSaveLockedSetupNaming),
              choices<Naming>({{"Match Setup Name", Naming::MatchSetup},
                               {"MD5", Naming::MD5},
                               {"Match Setup.<MD5>", Naming::MatchSetupDotMD5}}));
    using Overwrite = OverwriteAutoSave;
    group.add("auto_save_locked_setup_overwrite", "Overwrite Mode",
              "Controls file overwrite behaviour when a locked setup is automatically saved.",
              stored(settings, autoSaveLockedSetupOverwrite, setAutoSaveLockedSetupOverwrite),
              choices<Overwrite>({{"Always Ask", Overwrite::AlwaysAsk},
                                  {"Always Overwrite", Overwrite::AlwaysOverwrite},
                                  {"Never", Overwrite::Never}}));
    group.add(
        "auto_save_locked_setup_embed_filename", "Embed Setup Path",
        "When auto-saving locked setups, control whether or not to include the full path to the original "
        "setup file.",
        stored(settings, autoSaveLockedSetupEmbedFilename, setAutoSaveLockedSetupEmbedFilename),
        YesNoPolicy());
}

} // namespace

// The headings are added in the order of these calls. PreferencesDialog calls this between
// beginRebuild() and endRebuild().
void defineUserPreferences(ISettings& settings, quor::PropertyModel& model) {
    addConfirmations(settings, model);
    addToolTips(model);
    addAutoSave(settings, model);
}
