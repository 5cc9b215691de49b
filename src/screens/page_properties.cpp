/*
 * Fills a property set with the rows of one page. `definePageProperties` decides which rows the
 * page gets, and PageRows binds each to the page through a getter, an optional setter and a
 * policy. The trigger rows differ, as their value is the setup and their editor comes from a maker
 * that `setPageTriggerEditor` has registered. The maker is looked up when an editor is created, so
 * it may be registered after the properties are defined.
 */
#include "screens/page_properties.h"

#include <map>

#include "framework/base/translate.h"
#include "gauges/gauge_property_table.h"
#include "graphics/fonts/gauge_font_property.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/tags/tags_property.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::translate;

namespace {

// The static map is built on first use, so the function can be called at any point of program
// start. A kind without a maker gets an empty one, which `createEditor` tests for. Returning a
// reference lets the same function serve reading and setting.
PageTriggerEditorMaker& triggerEditorMaker(PageTriggers kind) {
    static std::map<PageTriggers, PageTriggerEditorMaker> makers;
    return makers[kind];
}

/// The property's value is the setup itself, and its text is only a placeholder for the triggers.
class PageTriggersPolicy : public quor::PropertyPolicy {
  public:
    explicit PageTriggersPolicy(PageTriggers kind) : kind(kind) {}

    quor::String toText(Setup*) const {
        return kind == PageTriggers::Alarm ? translate("{alarms}") : translate("{triggers}");
    }
    // The text is a fixed placeholder that names no setup, so no text can be turned back into a
    // value.
    std::optional<Setup*> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(Setup*) const {
        throw quor::PropertyError(kind == PageTriggers::Alarm
                                      ? translate("Alarm Triggers: Property not convertable to variant")
                                      : translate("On Change Trigger: Property not convertable to variant"));
    }
    wxWindow* createEditor(quor::TypedProperty<Setup*>& property, const quor::PropertyEditorContext& context,
                           long) const {
        const PageTriggerEditorMaker& make = triggerEditorMaker(kind);
        // Without a registered maker there is no editor, and the result is null.
        return make ? make(context.parent, *property.getValue()) : nullptr;
    }

  private:
    PageTriggers kind;
};

class PageRows {
  public:
    PageRows(Properties& set, ScreenPage& page) : set(set), page(&page) {}

    // The getter and setter may be members of ScreenPage or lambdas. A null setter makes a row
    // whose value can't be replaced. The key picks the row's description for the given category.
    template <class Getter, class Setter, class Policy>
    void add(const char* key, GaugeCategory category, Getter get, Setter put, Policy policy) {
        set.addAccessorProperty(quor::objectAccessor(page, get, put), std::move(policy),
                                gaugeProperty(key, category));
    }

    void addColour(const char* key, GaugeCategory category, ScreenPage::ColourRole role) {
        // The lambdas capture a copy of the page pointer instead of `this`, because the PageRows
        // object is gone when `definePageProperties` returns, while the accessors live on in the
        // set. The role is a pointer to a member of GaugeDefaults, so one function serves all
        // colours. The policy reads the same member from a fresh GaugeDefaults, which doesn't
        // depend on this page.
        add(
            key, category, [page = page, role] { return page->defaults().*role; },
            [page = page, role](quor::ColourRgba colour) { page->setColour(role, colour); },
            quor::ColourPropertyPolicy([role] { return GaugeDefaults().*role; }));
    }

    // The setter is null because the value is the setup's own pointer, which an edit never
    // replaces.
    void addTriggers(const char* key, GaugeCategory category, PageTriggers kind) {
        add(key, category, [page = page] { return &page->getSetup(); }, nullptr, PageTriggersPolicy(kind));
    }

    // Maps three answers to one optional value: a missing value is Default, a stored 1 is Yes and
    // a stored 0 is No. Default therefore has to delete the value, as writing 0 would read back as
    // No.
    void addAntiAliasing(const char* key, uint16_t vid, const quor::String& stepName) {
        using enum quor::YesNoDefault;
        const auto get = [item = page->item(), vid] {
            return !item->hasValue(vid) ? Default : item->getBool(vid, false) ? Yes : No;
        };
        const auto put = [item = page->item(), vid, stepName](quor::YesNoDefault answer) {
            // Opened before either branch, so that deleting and writing are both undone under the
            // name of this step.
            const SetupUndoScope step(*item, stepName);
            if (answer == Default)
                item->deleteValue(vid);
            else
                item->changeValueT<uint8_t>(vid, answer == Yes);
        };
        add(key, GaugeCategory::Appearance, get, put, quor::EnumPolicy<quor::YesNoDefault>(Default));
    }

  private:
    Properties& set;
    ScreenPage* const page;
};

} // namespace

// The conditions below are tested once, during this call. If one of them changes later, the set
// keeps the rows it has.
void definePageProperties(Properties& set, ScreenPage& page) {
    using Heading = GaugeCategory;
    PageRows rows(set, page);
    rows.add("screen/screenId", Heading::Screen, &ScreenPage::idText, nullptr, quor::ReadOnlyStringPolicy());
    rows.add("screen/name", Heading::Screen, &ScreenPage::name, &ScreenPage::setName,
             quor::StringPropertyPolicy());
    rows.addColour("screen/colour", Heading::Screen, &GaugeDefaults::screen);
    if (page.supportsEnable())
        rows.add("screen/enabled", Heading::Screen, &ScreenPage::isEnabled, &ScreenPage::setEnabled,
                 quor::BoolPropertyPolicy());

    rows.add("screen/tags", Heading::Tags, &ScreenPage::item, nullptr, TagsEditorPolicy());
    rows.add("screen/favourite", Heading::Tags, &ScreenPage::isFavourite, &ScreenPage::setFavourite,
             quor::BoolPropertyPolicy());

    if (page.isSplashPage())
        rows.add("screen/splashDuration", Heading::SplashScreen, &ScreenPage::splashDuration,
                 &ScreenPage::setSplashDuration, quor::RealPropertyPolicy());
    if (page.isAlarmPage())
        rows.addTriggers("screen/alarmTriggers", Heading::AlarmTriggers, PageTriggers::Alarm);
    if (page.isOnChangePage())
        rows.addTriggers("screen/onChangeTriggers", Heading::OnChangeTriggers, PageTriggers::OnChange);

    rows.addColour("screen/defaultBgColour", Heading::Defaults, &GaugeDefaults::background);
    rows.addColour("screen/defaultLineColour", Heading::Defaults, &GaugeDefaults::line);
    rows.addColour("screen/defaultFillColour", Heading::Defaults, &GaugeDefaults::fill);
    rows.addColour("screen/defaultTextColour", Heading::Defaults, &GaugeDefaults::text);
    rows.addColour("screen/defaultWarningColour", Heading::Defaults, &GaugeDefaults::warning);
    // The font has no getter of its own, so a lambda takes it from the defaults. Capturing the
    // parameter by reference refers to the page itself, so the lambda stays valid after this
    // function returns, as long as the page lives.
    rows.add(
        "screen/defaultFont", Heading::Defaults, [&page] { return page.defaults().font; },
        &ScreenPage::setDefaultFont, GaugeFontPropertyPolicy(page.getSetup()));

    // These two values are stored in the page's item, though their keys begin with "gauge/".
    if (page.getSetup().getDisplayType().antiAliasingOptions.canBeAvailable()) {
        rows.addAntiAliasing("gauge/enableAA", VID_ENABLE_AA_SHAPE, translate("Change Screen AA Setting"));
        rows.addAntiAliasing("gauge/enableFontAA", VID_ENABLE_AA_FONT,
                             translate("Change Screen Font AA Setting"));
    }
}

// Replaces an earlier maker of the same kind. Properties that exist already use the new one for
// their next editor.
void setPageTriggerEditor(PageTriggers kind, PageTriggerEditorMaker make) {
    triggerEditorMaker(kind) = std::move(make);
}
