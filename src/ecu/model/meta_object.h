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

/// The base in which values are shown. Files may also contain 3, for which values are shown as "Error".
enum class DisplayBase : uint16_t { Decimal = 0, Hexadecimal = 1, Binary = 2 };

/// Can be passed instead of a number of decimals: the object then determines the number.
constexpr int automaticDecimals = -1;

/// Identifies the state of a calibration and of its definition. A cached result is valid as long as the stamp
/// is the same.
struct CacheStamp {
    uint64_t calibration = 0, changes = 0, generation = 0;

    bool operator==(const CacheStamp&) const = default;
};

/// A member that isn't copied with its object: the copy gets a default value.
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

/// The common interface of all objects in an ECU definition. With it, values can be read, converted, shown
/// and written without knowing the class of the object. If a function doesn't apply to a class, it returns
/// null, false or the empty number.
///
/// The values are in a calibration, so that writing a value doesn't change the object. If the calibration is
/// null, the current one of the definition is used. Use all objects of a definition in the same thread.
class MetaObject : public quor::GuardedObject {
  public:
    /// Calls the visitor for the object's class, or else for the nearest base class that the visitor
    /// supports. Throws std::bad_cast if it supports none.
    virtual void accept(quor::Visitor& visitor);
    virtual std::unique_ptr<MetaObject> clone() const = 0;
    /// Returns null if the object has another class.
    template <class Object>
    Object* as() {
        return dynamic_cast<Object*>(this);
    }
    template <class Object>
    const Object* as() const {
        return dynamic_cast<const Object*>(this);
    }

    // Names, and relations to other objects.

    virtual String name() const { return displayName(nullptr); }
    virtual void setName(const String&) {}
    virtual String displayName(const ICalibration*) const = 0;
    virtual String text(TextKind, const ICalibration*) const = 0;
    virtual uint32_t oldNameCount() const { return 0; }
    virtual String oldName(uint32_t) const { return {}; }
    /// True if the object has this displayed name or old name, ignoring case.
    bool answersTo(const String& name) const;
    virtual bool hasAttribute(const String&) const { return false; }
    virtual String attribute(const String&) const { return {}; }
    virtual const Qin* definition() const { return nullptr; }
    ICalibration* currentCalibration() const;
    /// Returns the object's index among the definition's items of its kind, or -1 if it has none.
    virtual int index() const { return -1; }
    virtual uint32_t categoryCount() const { return 0; }
    virtual const Category* category(uint32_t) const { return nullptr; }
    virtual bool isInCategory(const Category&) const { return false; }
    virtual const LogMap* logMap() const { return nullptr; }
    /// The objects on which the values or the name of this one depend. Some may be null, and the references
    /// may be circular.
    virtual int dependencyCount(const ICalibration*) const = 0;
    virtual const MetaObject* getDependency(int index, const ICalibration*) const = 0;
    virtual bool isHidden() const { return false; }
    virtual bool ignoreInConversion() const { return false; }
    bool isActive() const { return active; }
    virtual void setActive(bool isActive) { active = isActive; }

    // Shape.

    virtual uint32_t dimensionCount(const ICalibration*) const = 0;
    /// Returns the axis of a dimension.
    virtual const MetaObject* dimension(uint32_t index, const ICalibration*) const = 0;
    /// Returns the channel whose value is the present position of the ECU on an axis.
    virtual const MetaObject* dimensionInput(uint32_t index, const ICalibration*) const;
    virtual uint32_t elementCount(const ICalibration*) const = 0;
    /// Returns for how many points an axis has memory, or 0 if that is unknown.
    virtual uint32_t allocatedSize() const { return 0; }
    virtual bool hasVariableSize(const ICalibration*) const;
    /// Returns the present number of points of each axis.
    Dimensions shape(const ICalibration*) const;

    // Memory.

    /// Returns the bytes of an element. They have no address if the position is outside the shape.
    virtual DataRef dataReference(const Dimensions&, const ICalibration*) const { return {}; }
    /// Returns the number of bytes from the first element to the last.
    virtual uint32_t dataSize(const ICalibration*) const;
    /// Returns the number of unused bytes between two elements.
    virtual uint16_t elementPadding() const { return 0; }
    /// True if the addresses of elements stay the same when an axis uses fewer points than are allocated.
    virtual bool hasStaticLayout() const { return false; }
    virtual IndexMode indexMode() const { return IndexMode::LastVariesFastest; }
    /// Returns the bits of the raw number that belong to the object, or 0 for all.
    virtual uint64_t bitMask() const { return 0; }
    /// Returns the position of the element at an address. It is empty if the address is before the object.
    Dimensions addressToPosition(uint32_t address, const ICalibration*) const;
    Dimensions offsetToPosition(uint64_t elements, const ICalibration*) const;
    virtual bool isInRegion(const ICalibration*) const;
    /// Call after the byte order of the region or the definition has changed.
    virtual void updateLayout(const ICalibration*) {}
    virtual TaggedNumber decodeRaw(const EcuRaw& raw) const;
    /// Throws std::domain_error for more than 8 bytes.
    virtual EcuRaw encodeRaw(const TaggedNumber& raw) const;

    // Values. Writing also sets the state of the bytes, and returns false if nothing was written.

    virtual bool isWritable(const ICalibration*) const = 0;
    virtual bool isReadOnly(const ICalibration*) const { return false; }
    virtual Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const = 0;
    /// Returns the raw number that was loaded, without later changes.
    virtual TaggedNumber readReferenceRaw(const Dimensions&, const ICalibration*) const = 0;
    virtual Reading<TaggedNumber> readPhysical(const Dimensions&, const ICalibration*) const;
    virtual Reading<String> readText(const Dimensions&, const ICalibration*) const;
    virtual bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const = 0;
    virtual bool writePhysical(const TaggedNumber& value, const Dimensions&, ByteState, ICalibration*) const;
    virtual bool writeText(const String& text, const Dimensions&, ByteState, ICalibration*) const;
    /// Returns the object whose communication code a cell holds.
    virtual const MetaObject* comCodeTargetFor(const Dimensions&, const ICalibration*) const {
        return nullptr;
    }

    // Conversion. The result is the empty number if a value can't be converted.

    virtual TaggedNumber::Tag rawType(const ICalibration*) const = 0;
    virtual TaggedNumber::Tag physicalType(const ICalibration*) const { return TaggedNumber::Double; }
    virtual TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&,
                                    const ICalibration*) const = 0;
    virtual TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const = 0;
    virtual TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                                 const ICalibration*) const = 0;
    virtual TaggedNumber step(const TaggedNumber& value, int steps, const Dimensions&,
                              const ICalibration*) const;
    /// Returns how much one step of a raw number changes the physical value.
    virtual TaggedNumber resolution(const TaggedNumber&, const Dimensions&, const ICalibration*) const {
        return 1U;
    }
    virtual bool isSigned(const ICalibration*) const { return false; }
    virtual bool isBoolean(const ICalibration*) const { return false; }
    virtual bool isComCode(const ICalibration*) const { return false; }
    virtual bool isReciprocal() const { return false; }
    virtual bool isInvertedLookup(const ICalibration*) const { return false; }
    /// True if `dimensionInput(0)` converts the values of this object.
    virtual bool convertsThroughDependency(const ICalibration*) const { return false; }
    /// True if physical values may have a fraction. Otherwise they are whole numbers.
    virtual bool keepsFraction(const ICalibration*) const { return false; }
    virtual const Enumeration* getEnumeration(const ICalibration*) const { return nullptr; }
    virtual const FunctionTable* getFunctionTable() const { return nullptr; }
    virtual const UserScalar* getUserScalar(const ICalibration*) const { return nullptr; }
    virtual const UserScalar* explicitUserScalarObject() const { return nullptr; }
    virtual void setUserScalar(const UserScalar*) {}
    virtual TaggedNumber getScale() const { return 1.0; }
    virtual RationalFunction ownFunction(const ICalibration*) const { return {}; }
    virtual RationalFunction userScalarFunction(const ICalibration*) const { return {}; }

    // Limits.

    virtual ValueRange rawRange(const Dimensions&, const ICalibration*) const = 0;
    /// Returns all physical values that the object can hold. With `useLimits`, returns the limits that were
    /// set, if any.
    virtual ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const = 0;
    virtual TaggedNumber physicalMinimum(const ICalibration*) const { return {}; }
    virtual TaggedNumber physicalMaximum(const ICalibration*) const { return {}; }
    virtual ValueRange defaultViewRange(const ICalibration*) const;
    /// True if all cells are converted alike.
    virtual bool rangeFromType(const ICalibration*) const { return true; }

    // Values as text. An unreadable text gives no number.

    virtual String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                             const ICalibration*) const = 0;
    virtual std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                                  const ICalibration*) const = 0;
    virtual String physicalToText(const TaggedNumber& value, const Dimensions&, int decimals,
                                  const ICalibration*) const;
    /// Returns how many decimals are usually shown.
    virtual int decimals(const ICalibration*) const;
    /// Returns the widest text of a value, for the width of columns.
    virtual String widestText(int decimals, const ICalibration*) const;
    virtual String formatTextFor(const ICalibration*) const { return {}; }
    virtual quor::units::UnitID unitsFor(const ICalibration*) const { return {}; }
    virtual String displayUnits(const ICalibration* calibration) const { return unitsFor(calibration).unit; }

  protected:
    MetaObject() = default;
    MetaObject(const MetaObject&) = default;
    MetaObject& operator=(const MetaObject&) = default;

    /// Returns the given calibration, or the current one if it is null.
    template <class Given>
    Given* calibrationOr(Given* given) const {
        return given ? given : currentCalibration();
    }
    /// Returns the shape that determines the addresses of the elements.
    Dimensions memoryShape(const ICalibration*) const;

  private:
    struct KnownDecimals {
        CacheStamp stamp;
        int count;
    };

    mutable Uncopied<std::optional<KnownDecimals>> knownDecimals;
    bool active = true;
};

/// Implements `accept` and `clone` for the class `Self`, which derives from `ModelClass` instead of `Base`.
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

/// Returns the power of ten of the last digit that shows steps of this size: -2 for 0.03, 0 for 4.
int stepExponent(double step);

} // namespace quorcom
