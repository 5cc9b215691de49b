// Distances on the earth, and corrections for an acceleration sensor that isn't mounted upright.

#include <cmath>
#include <limits>
#include <numbers>

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"

namespace qtr {

namespace {

constexpr double earthRadius = 6'371'072;

/// Returns the metres between two places. Angles are in radians.
double haversine(double longitude1, double latitude1, double longitude2, double latitude2) {
    const double north = std::sin((latitude2 - latitude1) * 0.5),
                 east = std::sin((longitude2 - longitude1) * 0.5);
    // For opposite places, rounding errors may give more than 1.
    const double a = std::min(north * north + std::cos(latitude1) * std::cos(latitude2) * east * east, 1.0);
    // Without the limit above, `1 - a` could become negative and its root NaN.
    return 2 * std::atan2(std::sqrt(a), std::sqrt(1 - a)) * earthRadius;
}

void metresBetween(MathCall& call) {
    // Each place is given as longitude first, then latitude.
    const MathValueBlock &latitude2 = call.reals(3), &longitude2 = call.reals(2), &latitude1 = call.reals(1),
                         &longitude1 = call.reals(0);
    call.give([&](size_t lane) {
        return haversine(longitude1.real(lane), latitude1.real(lane), longitude2.real(lane),
                         latitude2.real(lane));
    });
}

CallState::Position positionAtLane(const MathCall& call, size_t lane) {
    return {call.sampleOf(lane), call.argument(0).real(lane), call.argument(1).real(lane)};
}

CallState::Position firstPosition(const MathCall& call) {
    // `positionAtLane` reads through `argument`, so both must be converted first. That holds for a
    // visited block too, which has its own arguments.
    call.reals(1);
    call.reals(0);
    return positionAtLane(call, 0);
}

void metresSinceLastSample(MathCall& call) {
    const MathValueBlock& limits = call.reals(2);
    CallState::Position last = firstPosition(call);
    std::optional<CallState::Position>& saved = call.state().position;
    // The first lane needs the sample before this block. If the previous call ended exactly there,
    // its saved position is used; otherwise that one sample is visited. At the very first sample
    // of the log, `last` remains its own position and the distance is 0.
    if (saved && saved->index + 1 == last.index)
        last = *saved;
    else if (last.index != 0)
        call.visit(last.index - 1, last.index, [&](MathCall& there) { last = firstPosition(there); });
    call.give([&](size_t lane) {
        // `last` moves on even if the distance turns out to be over the limit. The next sample is
        // thus measured from the new place, and one jump is dropped once.
        const CallState::Position before = std::exchange(last, positionAtLane(call, lane));
        const double metres = haversine(before.longitude, before.latitude, last.longitude, last.latitude);
        return metres > limits.real(lane) ? 0 : metres;
    });
    // Lets the next block go on without a visit, provided that it follows directly.
    saved = last;
}

struct Vector3 {
    double x, y, z;

    Vector3 operator+(const Vector3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vector3 operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
    bool operator==(const Vector3&) const = default;
    double dot(const Vector3& other) const { return x * other.x + y * other.y + z * other.z; }
    Vector3 cross(const Vector3& other) const {
        return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }
    /// A vector without a length is returned unchanged.
    Vector3 normalised() const {
        // Dividing by a length of nearly 0 would give huge or undefined components.
        const double length = std::sqrt(dot(*this));
        return length > std::numeric_limits<double>::epsilon() ? Vector3{x / length, y / length, z / length}
                                                               : *this;
    }
};

/// A quaternion of length 1.
struct Rotation {
    double w = 1;
    Vector3 axis{};

    static Rotation about(const Vector3& direction, double angle) {
        // A quaternion holds half the angle, because `apply` uses it twice. The direction must
        // have length 1, or the rotation hasn't either.
        return {std::cos(angle / 2), direction * std::sin(angle / 2)};
    }
    Rotation after(const Rotation& first) const {
        // The quaternion product, in which `first` acts first. Order matters, as rotations about
        // different axes don't commute.
        return {w * first.w - axis.dot(first.axis), first.axis * w + axis * first.w + axis.cross(first.axis)};
    }
    Vector3 apply(const Vector3& vector) const {
        const Vector3 across = axis.cross(vector);
        // This short form of the quaternion rotation is valid for length 1 only. For a quarter
        // turn about z, `w` and `axis.z` are about 0.707, and {1, 0, 0} becomes {0, 1, 0}.
        return vector + across * (2 * w) + axis.cross(across) * 2;
    }
};

/// Returns the rotation that turns the sensor's reading at rest onto the z axis.
Rotation uprightRotation(const Vector3& atRest) {
    const Vector3 down = atRest.normalised();
    if (down.z >= 1) return {};
    // Close to upside down, `s` below approaches 0 and the division breaks down. A half turn about
    // a horizontal axis does the job, and the y axis replaces the x axis in the cross product if
    // the reading is nearly parallel to x.
    if (down.z < double(-0.999999f)) {
        const Vector3 axis = Vector3{1, 0, 0}.cross(atRest);
        return Rotation::about((axis.dot(axis) < 1e-12 ? Vector3{0, 1, 0}.cross(atRest) : axis).normalised(),
                               std::numbers::pi);
    }
    // Gets the half angle from `down.z` without trigonometry. For {1, 0, 0}, `s` is about 1.414,
    // `w` is 0.707 and the axis is {0, -0.707, 0}: a quarter turn that takes x to z.
    const double s = std::sqrt((1 + down.z) * 2), w = s / 2;
    const Vector3 axis{down.y / s, -down.x / s, 0};
    // For a reading of length 1 this merely removes rounding errors. For a reading of zeros the
    // axis is zero and `w` is 0.707, and the division makes it the rotation that changes nothing.
    const double length = std::sqrt(w * w + axis.dot(axis));
    return {w / length, axis * (1 / length)};
}

template <double Vector3::* component>
void correctedAcceleration(MathCall& call) {
    // Arguments 0 to 2 are the reading to correct, 3 to 5 the reading at rest, and 6 the angle
    // about the z axis in radians.
    constexpr size_t reading = 0, calibration = 3, angle = 6;
    for (size_t index = angle + 1; index-- > 0;) call.reals(index);
    const auto vectorAt = [&](size_t first, size_t lane) {
        return Vector3{call.argument(first).real(lane), call.argument(first + 1).real(lane),
                       call.argument(first + 2).real(lane)};
    };
    // Zeros for the mounting match the initial `rotation`: no reading at rest and no angle mean no
    // change. So the first lane needs a computation only if its mounting differs.
    std::pair<Vector3, double> mounting{};
    Rotation rotation;
    call.give([&](size_t lane) {
        const std::pair now(vectorAt(calibration, lane), call.argument(angle).real(lane));
        // The mounting seldom changes between lanes, so the rotation is computed again only when
        // it does. The sensor is turned upright first, then about the z axis.
        if (std::exchange(mounting, now) != now)
            rotation = Rotation::about({0, 0, 1}, now.second).after(uprightRotation(now.first));
        return rotation.apply(vectorAt(reading, lane)).*component;
    });
}

constexpr MathOperationRow geometryRows[] = {
    {MathOperation::GpsHaversineMetres, metresBetween},
    {MathOperation::GpsHaversineDelta, metresSinceLastSample},
    {MathOperation::GCorrectX, correctedAcceleration<&Vector3::x>},
    {MathOperation::GCorrectY, correctedAcceleration<&Vector3::y>},
    {MathOperation::GCorrectZ, correctedAcceleration<&Vector3::z>},
};

} // namespace

std::span<const MathOperationRow> geometryOperations() {
    return geometryRows;
}

} // namespace qtr
