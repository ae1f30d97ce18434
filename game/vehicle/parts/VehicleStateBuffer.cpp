/*
 * Plays back a stream of vehicle states: Add puts each arrival in front, and At blends the two
 * that enclose a moment. Both rely on index 0 being the newest and on the count, since slots
 * beyond it may hold leftovers. IsPlausible judges a single state by its values alone.
 */
#include "game/vehicle/parts/VehicleStateBuffer.h"

#include <algorithm>

#include "engine/base/Log.h"

using namespace engine;

bool VehicleState::IsPlausible() const {
    constexpr float kMaxDistance = 1e5f, kMaxSpeed = 1e4f;
    const float rotationLength = std::hypot(std::hypot(rot.x, rot.y), rot.z, rot.w);
    // Written so that NaN fails each comparison.
    return Length(pos) < kMaxDistance && Length(vel) < kMaxSpeed && std::abs(rotationLength - 1) < 0.1f &&
           std::abs(tRot) <= 360;
}

VehicleState VehicleStateBuffer::At(double time) const {
    constexpr double kMinSpan = 0.0001;
    int index = 0;
    // Stops at the first state that is not newer than `time`, or else at the oldest.
    while (index < m_TimestampCount - 1 && m_BufferedState[index].timestamp > time)
        ++index;
    const VehicleState& older = m_BufferedState[index];
    const VehicleState& newer = m_BufferedState[std::max(index - 1, 0)];
    const double span = newer.timestamp - older.timestamp;
    // With states at 10.0 and 10.1, a time of 10.025 gives 0.25. Before the oldest state the
    // quotient is negative, hence the clamp; past the newest there is no span, hence 0.
    const auto weight =
        static_cast<float>(span > kMinSpan ? std::max((time - older.timestamp) / span, 0.0) : 0);
    return {.timestamp = time,
            .pos = Lerp(older.pos, newer.pos, weight),
            .vel = Lerp(older.vel, newer.vel, weight),
            .rot = Slerp(older.rot, newer.rot, weight),
            .tRot = LerpAngle(older.tRot, newer.tRot, weight),
            .isAvailable = older.isAvailable};
}

bool VehicleStateBuffer::IsLongUnavailable() const {
    return m_TimestampCount == std::ssize(m_BufferedState) &&
           std::ranges::none_of(m_BufferedState, &VehicleState::isAvailable);
}

void VehicleStateBuffer::Add(const VehicleState& state) {
    // A late state is only logged: it still goes in front.
    if (!IsEmpty() && state.timestamp < Newest().timestamp) LogInfo("State inconsistent");
    std::shift_right(m_BufferedState.begin(), m_BufferedState.end(), 1);
    m_BufferedState.front() = state;
    m_TimestampCount = std::min(m_TimestampCount + 1, static_cast<int>(m_BufferedState.size()));
}
