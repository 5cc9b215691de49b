#pragma once

#include <wx/colour.h>
#include <wx/settings.h>

#include "framework/base/colour.h"
#include "framework/base/exception.h"
#include "framework/base/listener_list.h"

namespace qwx {

class IColourSource;

wxColour toWxColour(quor::ColourRgba colour);
quor::ColourRgba toColourRgba(const wxColour& colour);

/// Implemented by everything that uses a colour which may change.
class IColourObserver {
  public:
    virtual ~IColourObserver() = default;
    virtual void colourChanged(IColourSource* source) = 0;
    /// Called when the old source is about to be destroyed. Observers then follow the replacement, which may
    /// be null.
    virtual void sourceReplaced(IColourSource* old, IColourSource* replacement) = 0;
};

/// A colour that others can follow. Colours and their sources are only for the UI thread.
class IColourSource {
  public:
    virtual ~IColourSource() = default;
    /// The newest observer is notified first. Observers may be added and removed during a notification.
    virtual void addObserver(IColourObserver* observer) = 0;
    virtual void removeObserver(IColourObserver* observer) = 0;
    virtual quor::ColourRgba colour() const = 0;
    /// The name for the user.
    virtual quor::String name() const = 0;
    /// The text for `SmartColour::setFromText`, such as "Named/Red". A tint's text can't be read.
    virtual quor::String reference() const = 0;
    /// True if `other` is this source, or a source from which this one gets its colour.
    virtual bool dependsOn(const IColourSource* other) const = 0;
    /// The source that this one follows, or null.
    virtual IColourSource* source() const { return nullptr; }
};

/// The base of sources, with a list of observers.
class ObservedColour : public IColourSource {
  public:
    void addObserver(IColourObserver* observer) override { observers.add(observer); }
    void removeObserver(IColourObserver* observer) override { observers.remove(observer); }
    bool dependsOn(const IColourSource* other) const override { return other == this; }

  protected:
    void announceChange();
    void announceEnd(IColourSource* replacement);

  private:
    quor::ListenerList<IColourObserver, quor::ListenerOrder::NewestFirst> observers;
};

/// Thrown when a colour or a gradient would follow itself, directly or through others.
class CircularReferenceError : public quor::NonFatalException {
  public:
    using NonFatalException::NonFatalException;
};

/// A colour that may follow another one: a colour of the desktop, a named one, a preference, a tint or any
/// SmartColour. It notifies its observers when it changes.
///
/// A new colour is unset: opaque black without a name. Following a source that itself follows this colour
/// throws CircularReferenceError and changes nothing.
class SmartColour final : public ObservedColour, private IColourObserver {
  public:
    SmartColour();
    SmartColour(const wxColour& colour);
    SmartColour(quor::ColourRgba colour);
    explicit SmartColour(wxSystemColour index);
    /// Accepts "#102030", "16,32,48" and references such as "Named/Red". The colour is unset for all other
    /// texts.
    explicit SmartColour(const quor::String& text);
    explicit SmartColour(const char* text) : SmartColour(quor::String(text)) {}
    explicit SmartColour(IColourSource* source);
    SmartColour(const SmartColour& other);
    SmartColour& operator=(const SmartColour& other);
    ~SmartColour() override;

    /// Takes over the other colour's source and value, but not its default.
    void assign(const SmartColour& other);
    /// Follows a source. Null keeps the present colour as a fixed one.
    void setSource(IColourSource* source);
    void setFixedValue(quor::ColourRgba colour);

    void setDefaultSource(IColourSource* source);
    void copyDefault(const SmartColour& other);
    void setCurrentAsDefault();
    void resetToDefault();

    /// Sets the colour from a text such as "#102030", "16,32,48" or "Named/Red". Returns false if the text
    /// can't be read; the colour is unset then.
    bool setFromText(const quor::String& text);
    static SmartColour fromText(const quor::String& text);
    /// Set the colour, and also make it the default. An unknown name changes nothing. `setColourFromText`
    /// accepts "#102030" and names of the "Named" group.
    void setSystemColourByName(const quor::String& name);
    void setColourFromText(const quor::String& text);

    /// True if both have the same source. Without sources, true if both have the same colour.
    bool operator==(const SmartColour& other) const;
    bool isUnset() const;
    operator wxColour() const { return toWxColour(value); }
    wxColour toWx() const { return toWxColour(value); }

    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override;
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;
    IColourSource* source() const override { return followed; }

  private:
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource* old, IColourSource* replacement) override;

    void follow(IColourSource* source, IColourSource* defaultSource);
    void refuseCircle(const IColourSource* source) const;
    void setValue(quor::ColourRgba colour);

    quor::ColourRgba value;
    IColourSource* followed = nullptr;
    quor::ColourRgba defaultValue;
    IColourSource* defaultFollowed = nullptr;
};

/// Returns the present colour of the desktop, or its replacement in the theme.
wxColour systemColour(wxSystemColour index);
/// Returns a mixture that follows both colours: the first for share 0, the second for share 1.
SmartColour tintColour(IColourSource* first, IColourSource* second, double share);
/// Returns the window's background, mixed with a share of the highlight colour.
SmartColour windowHighlightTint(double share);
/// Returns a mixture of two present colours of the desktop.
wxColour blendSystemColours(wxSystemColour first, wxSystemColour second, double share);

} // namespace qwx
