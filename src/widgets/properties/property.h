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

/// Tells a property where its editor is needed.
struct PropertyEditorContext {
    Model* model = nullptr;
    wxWindow* parent = nullptr;
    bool isInCell = false; ///< true in the cell of a table, which draws the border itself
    /// A free editor of another property with the same `editorType`, which may be used again.
    wxWindow* former = nullptr;
};

/// A value with a name, a label and an editor, which grids and forms show: a gauge's colour, a channel's
/// unit, a preference. Only for the UI thread.
class Property : public RCObject, public GuardedObject {
  public:
    using Condition = std::function<bool()>;

    /// Emitted when the value has changed, and when the property is shown or hidden.
    Signal<Property*> changed;

    /// The key by which the value is stored and found.
    virtual const String& getName() const = 0;
    virtual const String& getLabel() const = 0;
    virtual const String& getDescription() const = 0;

    virtual String getStringValue() const = 0;
    virtual void setStringValue(const String& text) = 0;
    virtual Variant getVariant() const = 0;
    virtual void setVariant(const Variant& value) = 0;
    /// Makes all windows that show the value read it again. Must be called after a change of the value.
    virtual void notifyValueChanged() {}
    virtual bool equals(const Property& other) const;

    /// Returns null if the value can't be edited.
    virtual wxWindow* createEditor(Model* model, wxWindow* parent) = 0;
    virtual wxWindow* createEditor(const PropertyEditorContext& context);
    /// Properties with the same type can use each other's editors.
    virtual const std::type_info& editorType() const { return typeid(*this); }
    virtual void destroyEditor(Model* model, wxWindow* editor);

    /// True if the value is the default. Other values are shown in bold.
    virtual bool isDefault() const = 0;
    virtual bool shouldStore() const { return !isDefault(); }
    /// Stores or loads the value in the attribute "value" of the current element. If the attribute is
    /// missing, the value is inherited.
    virtual void serialize(Archive& archive);

    virtual bool isEditable() const { return true; }
    virtual bool isValueGreyed() const { return false; }
    virtual bool isEnabled() const { return enabled; }
    /// Enables or disables the property without emitting a signal.
    virtual void setEnabled(bool enable) { enabled = enable; }
    virtual bool isVisible() const { return visible; }
    virtual void setVisible(bool show);
    /// Set conditions that decide whether the property is enabled and visible. They are evaluated again after
    /// each change in the model.
    void setEnabledWhen(Condition condition);
    void setVisibleWhen(Condition condition);
    /// Evaluate the condition. Return true if the result has changed.
    bool updateEnabled();
    bool updateVisible();

    virtual bool isCategory() const { return false; }
    virtual PropertyCategory* asCategory() { return nullptr; }
    virtual bool isExpanded() const { return false; }
    virtual void setExpanded(bool) {}

    /// True if the property has no value of its own, but follows another one.
    virtual bool isInherited() const { return false; }
    virtual void setInherited(bool) {}
    virtual bool canInherit() const { return false; }
    /// Returns true if the value is inherited afterwards.
    virtual bool resetToInherited();

    /// True if the edited object has been destroyed. Nothing is written then.
    virtual bool isExpired() const { return false; }
    virtual void expire() = 0;

    /// Returns a property that edits the same property of all selected objects. Null if they can't be edited
    /// together.
    virtual RCPtr<Property> createMultiProperty(std::span<Property* const> properties) const;
    virtual bool isMulti() const { return false; }
    /// True if all selected objects have the same value.
    virtual bool hasCommonValue() const { return true; }

  private:
    bool visible = true;
    bool enabled = true;
    Condition visibleWhen;
    Condition enabledWhen;
};

} // namespace quor
