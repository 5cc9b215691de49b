#pragma once

#include <functional>
#include <memory>
#include <span>
#include <typeinfo>

#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/undo_target.h"
#include "framework/models/variant.h"

class wxWindow;

namespace quor {

class Archive;
class Model;
class PropertyCategory;

/// Where an editor is wanted.
struct PropertyEditorContext {
    Model* model = nullptr;
    wxWindow* parent = nullptr;
    bool isInCell = false; ///< of a table, which draws the border
    /// What was made for a property with the same `editorType` and serves that no longer. It may become the
    /// new editor; otherwise it is left to the caller.
    wxWindow* former = nullptr;
};

/// One value with a name, a label and an editor, as grids and forms show it: a gauge's colour, a channel's
/// unit, a preference. Belongs to the UI thread.
class Property : public RCObject, public GuardedObject {
  public:
    using Condition = std::function<bool()>;

    /// The value has changed, or whether the property is shown.
    Signal<Property*> changed;

    /// The key under which the value is stored and found.
    virtual const String& getName() const = 0;
    virtual const String& getLabel() const = 0;
    virtual const String& getDescription() const = 0;

    virtual String getStringValue() const = 0;
    virtual void setStringValue(const String& text) = 0;
    virtual Variant getVariant() const = 0;
    virtual void setVariant(const Variant& value) = 0;
    /// Tells everybody who shows the value. Whoever changes it calls this.
    virtual void notifyValueChanged() {}
    virtual bool equals(const Property& other) const;

    /// Null when the value can't be edited.
    virtual wxWindow* createEditor(Model* model, wxWindow* parent) = 0;
    virtual wxWindow* createEditor(const PropertyEditorContext& context);
    /// Properties with the same one can hand on their editors.
    virtual const std::type_info& editorType() const { return typeid(*this); }
    /// Takes back an editor that is needed no longer.
    virtual void destroyEditor(Model* model, wxWindow* editor);

    /// Whether the value is the one that counts without any setting. Others are shown in bold.
    virtual bool isDefault() const = 0;
    virtual bool shouldStore() const { return !isDefault(); }
    /// Moves the value in the attribute "value" of the current element. Without the attribute, the value is
    /// inherited.
    virtual void serialize(Archive& archive);

    virtual bool isEditable() const { return true; }
    virtual bool isValueGreyed() const { return false; }
    virtual bool isEnabled() const { return enabled; }
    /// Tells nobody.
    virtual void setEnabled(bool enable) { enabled = enable; }
    virtual bool isVisible() const { return visible; }
    virtual void setVisible(bool show);
    /// From now on the condition decides. It may ask other properties: whoever shows them evaluates all
    /// conditions after each change.
    void setEnabledWhen(Condition condition);
    void setVisibleWhen(Condition condition);
    /// Evaluate the condition, unless its object is gone. True when its answer was a new one.
    bool updateEnabled();
    bool updateVisible();

    virtual bool isCategory() const { return false; }
    virtual PropertyCategory* asCategory() { return nullptr; }
    virtual bool isExpanded() const { return false; }
    virtual void setExpanded(bool) {}

    /// Whether the value follows another one instead of being the property's own.
    virtual bool isInherited() const { return false; }
    virtual void setInherited(bool) {}
    virtual bool canInherit() const { return false; }
    /// True when the value is inherited afterwards.
    virtual bool resetToInherited();

    /// Whether the edited object is gone. Nothing is written any more then.
    virtual bool isExpired() const { return false; }
    virtual void expire() = 0;

    /// One property for the same property of all selected objects. Null when they can't be edited at once.
    virtual RCPtr<Property> createMultiProperty(std::span<Property* const> properties) const;
    virtual bool isMulti() const { return false; }
    /// Whether all selected objects have the same value.
    virtual bool hasCommonValue() const { return true; }

  private:
    bool visible = true;
    bool enabled = true;
    Condition visibleWhen;
    Condition enabledWhen;
};

} // namespace quor
