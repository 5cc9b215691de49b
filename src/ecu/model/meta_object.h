#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "ecu/archive/data_ref.h"
#include "ecu/model/dimensions.h"
#include "ecu/model/ecu_raw.h"
#include "ecu/model/rational_function.h"
#include "ecu/model/raw_layout.h"
#include "framework/base/guarded_object.h"
#include "framework/base/string.h"
#include "framework/base/tagged_number.h"
#include "framework/base/visitor.h"
#include "framework/units/unit_id.h"

struct FunctionTable;

namespace quorcom {

using quor::String;
using quor::TaggedNumber;

class Category;
class Enumeration;
class ICalibration;
class LogMap;
class Qin;
class UserScalar;

enum class TextKind {
    DisplayName = 0,
    Description = 1,
    TypeName = 2,
    Uuid = 3,
    Name = 4,
    ValueAttribute = 5,
    InputName = 6
};

/// Files may hold other numbers, for which values show "Error".
enum class DisplayBase : uint16_t { Decimal = 0, Hexadecimal = 1, Binary = 2 };

/// Asks for as many decimals as the object itself would show.
constexpr int automaticDecimals = -1;

/// What a cached result was computed from: a calibration as it was then, and a definition as it was then.
struct CacheStamp {
    uint64_t calibration = 0, changes = 0, generation = 0;

    bool operator==(const CacheStamp&) const = default;
};

/// A member that a copy of its object starts afresh.
template <class Value>
struct Uncopied {
    Uncopied() = default;
    Uncopied(const Uncopied&) {}
    Uncopied& operator=(const Uncopied&) {
        value = Value();
        return *this;
    }

    Value value{};
};

/// Anything in an ECU definition, so that it can be read, converted, shown and written without knowing its
/// class. What a class hasn't, it answers with none, false or the empty number.
///
/// Values live in a calibration: writing one doesn't change the object. Where the calibration is null, the
/// definition's current one is meant. A definition's objects belong to one thread.
class MetaObject : public quor::GuardedObject {
  public:
    /// Visits the object as the nearest of its classes that the visitor knows, or throws std::bad_cast.
    virtual void accept(quor::Visitor& visitor);
    virtual std::unique_ptr<MetaObject> clone() const = 0;
    /// Null when it is of another class.
    template <class Object>
    Object* as() {
        return dynamic_cast<Object*>(this);
    }
    template <class Object>
    const Object* as() const {
        return dynamic_cast<const Object*>(this);
    }

    // What it is called, and where it belongs.

    virtual String name() const { return displayName(nullptr); }
    virtual void setName(const String&) {}
    virtual String displayName(const ICalibration*) const = 0;
    virtual String text(TextKind, const ICalibration*) const = 0;
    virtual uint32_t oldNameCount() const { return 0; }
    virtual String oldName(uint32_t) const { return {}; }
    /// Whether it is shown under this name or once had it, in any case. None answers to the empty name.
    bool answersTo(const String& name) const;
    virtual bool hasAttribute(const String&) const { return false; }
    virtual String attribute(const String&) const { return {}; }
    virtual const Qin* definition() const { return nullptr; }
    ICalibration* currentCalibration() const;
    /// In the definition's list of its kind; -1 in none.
    virtual int index() const { return -1; }
    virtual uint32_t categoryCount() const { return 0; }
    virtual const Category* category(uint32_t) const { return nullptr; }
    virtual bool isInCategory(const Category&) const { return false; }
    virtual const LogMap* logMap() const { return nullptr; }
    /// The objects that its values or its name are taken from; some may be null, and they may lead back here.
    virtual int dependencyCount(const ICalibration*) const = 0;
    virtual const MetaObject* getDependency(int index, const ICalibration*) const = 0;
    virtual bool isHidden() const { return false; }
    virtual bool ignoreInConversion() const { return false; }
    bool isActive() const { return active; }
    virtual void setActive(bool isActive) { active = isActive; }

    // Its shape.

    virtual uint32_t dimensionCount(const ICalibration*) const = 0;
    /// The axis of a dimension.
    virtual const MetaObject* dimension(uint32_t index, const ICalibration*) const = 0;
    /// The channel whose value tells where the ECU is on that axis.
    virtual const MetaObject* dimensionInput(uint32_t index, const ICalibration*) const;
    virtual uint32_t elementCount(const ICalibration*) const = 0;
    /// Of an axis: for how many points the memory has room; 0 when that isn't told.
    virtual uint32_t allocatedSize() const { return 0; }
    virtual bool hasVariableSize(const ICalibration*) const;
    /// How many points each axis has now.
    Dimensions shape(const ICalibration*) const;

    // Its memory.

    /// Without an address for a position outside its shape.
    virtual DataRef dataReference(const Dimensions&, const ICalibration*) const { return {}; }
    /// In bytes, from the first element to the last.
    virtual uint32_t dataSize(const ICalibration*) const;
    /// The bytes between two elements.
    virtual uint16_t elementPadding() const { return 0; }
    /// Whether elements keep their places when an axis uses fewer points than are allocated.
    virtual bool hasStaticLayout() const { return false; }
    virtual IndexMode indexMode() const { return IndexMode::LastVariesFastest; }
    /// The bits of the raw number that belong to it; 0 for all.
    virtual uint64_t bitMask() const { return 0; }
    /// Empty for an address before the object.
    Dimensions addressToPosition(uint32_t address, const ICalibration*) const;
    Dimensions offsetToPosition(uint64_t elements, const ICalibration*) const;
    virtual bool isInRegion(const ICalibration*) const;
    /// To be called when the byte order of its region or its definition has changed.
    virtual void updateLayout(const ICalibration*) {}
    virtual TaggedNumber decodeRaw(const EcuRaw& raw) const;
    /// Throws std::domain_error for more than 8 bytes.
    virtual EcuRaw encodeRaw(const TaggedNumber& raw) const;

    // Its values. Writes give the bytes a state, and answer false when nothing was written.

    virtual bool isWritable(const ICalibration*) const = 0;
    virtual bool isReadOnly(const ICalibration*) const { return false; }
    virtual Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const = 0;
    /// The raw number as the calibration was loaded.
    virtual TaggedNumber readReferenceRaw(const Dimensions&, const ICalibration*) const = 0;
    virtual Reading<TaggedNumber> readPhysical(const Dimensions&, const ICalibration*) const;
    virtual Reading<String> readText(const Dimensions&, const ICalibration*) const;
    virtual bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const = 0;
    virtual bool writePhysical(const TaggedNumber& value, const Dimensions&, ByteState, ICalibration*) const;
    virtual bool writeText(const String& text, const Dimensions&, ByteState, ICalibration*) const;
    /// The object that a value names by its communication code.
    virtual const MetaObject* comCodeTargetFor(const Dimensions&, const ICalibration*) const {
        return nullptr;
    }

    // Its conversion. What has no counterpart gives the empty number.

    virtual TaggedNumber::Tag rawType(const ICalibration*) const = 0;
    virtual TaggedNumber::Tag physicalType(const ICalibration*) const { return TaggedNumber::Double; }
    virtual TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&,
                                    const ICalibration*) const = 0;
    virtual TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const = 0;
    virtual TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                                 const ICalibration*) const = 0;
    virtual TaggedNumber step(const TaggedNumber& value, int steps, const Dimensions&,
                              const ICalibration*) const;
    /// How far the physical value moves to the nearer neighbour of a raw one.
    virtual TaggedNumber resolution(const TaggedNumber&, const Dimensions&, const ICalibration*) const {
        return 1U;
    }
    virtual bool isSigned(const ICalibration*) const { return false; }
    virtual bool isBoolean(const ICalibration*) const { return false; }
    virtual bool isComCode(const ICalibration*) const { return false; }
    virtual bool isReciprocal() const { return false; }
    virtual bool isInvertedLookup(const ICalibration*) const { return false; }
    /// Whether `dimensionInput(0)` converts its values for it.
    virtual bool convertsThroughDependency(const ICalibration*) const { return false; }
    /// Otherwise physical values are whole numbers.
    virtual bool keepsFraction(const ICalibration*) const { return false; }
    virtual const Enumeration* getEnumeration(const ICalibration*) const { return nullptr; }
    virtual const FunctionTable* getFunctionTable() const { return nullptr; }
    virtual const UserScalar* getUserScalar(const ICalibration*) const { return nullptr; }
    virtual const UserScalar* explicitUserScalarObject() const { return nullptr; }
    virtual void setUserScalar(const UserScalar*) {}
    virtual TaggedNumber getScale() const { return 1.0; }
    virtual RationalFunction ownFunction(const ICalibration*) const { return {}; }
    virtual RationalFunction userScalarFunction(const ICalibration*) const { return {}; }

    // Its limits.

    virtual ValueRange rawRange(const Dimensions&, const ICalibration*) const = 0;
    /// The physical range: the limits that were set for it, or else all that it can hold.
    virtual ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const = 0;
    virtual TaggedNumber physicalMinimum(const ICalibration*) const { return {}; }
    virtual TaggedNumber physicalMaximum(const ICalibration*) const { return {}; }
    virtual ValueRange defaultViewRange(const ICalibration*) const;
    /// Whether all cells are converted alike.
    virtual bool rangeFromType(const ICalibration*) const { return true; }

    // Its values as text. What can't be read gives nothing.

    virtual String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                             const ICalibration*) const = 0;
    virtual std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                                  const ICalibration*) const = 0;
    virtual String physicalToText(const TaggedNumber& value, const Dimensions&, int decimals,
                                  const ICalibration*) const;
    /// As many as tell its values apart, within reason.
    virtual int decimals(const ICalibration*) const;
    /// For which a column needs room.
    virtual String widestText(int decimals, const ICalibration*) const;
    virtual String formatTextFor(const ICalibration*) const { return {}; }
    virtual quor::units::UnitID unitsFor(const ICalibration*) const { return {}; }
    virtual String displayUnits(const ICalibration* calibration) const { return unitsFor(calibration).unit; }

  protected:
    MetaObject() = default;
    MetaObject(const MetaObject&) = default;
    MetaObject& operator=(const MetaObject&) = default;

    /// The given calibration, or else the current one.
    template <class Given>
    Given* calibrationOr(Given* given) const {
        return given ? given : currentCalibration();
    }
    /// The shape by which elements are laid out in memory.
    Dimensions memoryShape(const ICalibration*) const;

  private:
    struct KnownDecimals {
        CacheStamp stamp;
        int count;
    };

    mutable Uncopied<std::optional<KnownDecimals>> knownDecimals;
    bool active = true;
};

/// Stands between a class of the model and its base, and gives it `accept` and `clone`.
template <class Self, class Base>
class ModelClass : public Base {
  public:
    using Base::Base;

    void accept(quor::Visitor& visitor) override {
        if (!quor::tryVisit(visitor, static_cast<Self&>(*this))) Base::accept(visitor);
    }
    std::unique_ptr<MetaObject> clone() const override {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
};

/// The power of ten of the last digit that steps of this positive size need: -2 for 0.03, 0 for 4.
int stepExponent(double step);

} // namespace quorcom
