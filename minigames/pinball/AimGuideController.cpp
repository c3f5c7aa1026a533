/*
 * Predicts a shot by stepping a marble through the physics world with sphere casts, and lays dots
 * along its way. SimulateTrajectory clears the last result, then advances a Flight until it meets
 * a spike, hits something a second time or ends by itself. It draws only after that, since tint
 * and light depend on what was met on the whole way. The drawing methods read the config without a
 * check because SimulateTrajectory has made it. TryCalculateCorrectedAimAngle stands apart: it
 * tries angles with a simpler flight that ignores obstacles, and changes no shared state.
 */
#include "minigames/pinball/AimGuideController.h"

#include "engine/core/Clock.h"
#include "engine/render/Sprite.h"
#include "minigames/pinball/PinBallGameManager.h"

#include <cfloat>
#include <cmath>

using Engine::SceneObject;

namespace PinBall {
namespace {

constexpr float Step = Engine::Clock::FixedDeltaTime;

glm::vec3 WithLength(const glm::vec3& pVector, float pLength) {
    const float length = glm::length(pVector);
    return length <= 0.00001f ? glm::vec3(0) : pVector * (pLength / length);
}

float PlanarDistance(const glm::vec3& pOne, const glm::vec3& pOther) {
    return std::hypot(pOne.x - pOther.x, pOne.z - pOther.z);
}

// Covers 200 times simulateDeltaTime in seconds, whatever the physics step: 0.02 gives about 4
// seconds.
int StepsBefore(const PinBallConfig& pConfig) {
    return std::max(1, static_cast<int>(std::ceil(std::max(pConfig.simulateDeltaTime, 0.001f) * 200 / Step)));
}

/// A marble that flies as in the game, up to a little after its first bounce.
struct Flight {
    const PinBallConfig& Config;
    glm::vec3 Position, Velocity;
    bool HasBounced = false;
    glm::vec3 Back = glm::vec3(0);  ///< the direction in which it bounced
    float Travelled = 0;            ///< since then
    int Steps = StepsBefore(Config);

    float Most() const { return std::max(Config.postBounceMaxDistance, 0.1f); }

    /// How far it flies in the next step; 0 when it is followed no further.
    float Next() {
        if (Steps-- <= 0) {
            return 0;
        }
        // The order counts: gravity, then the speed limit, then the length from the resulting
        // speed. DistanceToTarget keeps the same order, so that a corrected angle fits the drawn
        // path.
        Velocity.z -= Step * std::max(Config.gravityZ, 0.0f);
        if (HasBounced && Config.gravityZ > 0 && Velocity.z < 0) {
            const float turn = glm::dot(Back, WithLength(Velocity, 1));
            // Once it falls after the bounce, the path ends when it has turned too far from Back.
            // With Back along x, a velocity of (4, 0, -3) is a turn of about 37 degrees, too much
            // for a limit of 30. The clamp keeps rounding from handing acos a value above 1, which
            // would give NaN.
            if (glm::degrees(std::acos(std::clamp(turn, -1.0f, 1.0f))) >= Config.postBounceMaxDropAngle) {
                return 0;
            }
        }
        if (glm::length(Velocity) > Config.maxSpeed) {
            Velocity = WithLength(Velocity, Config.maxSpeed);
        }
        const float length = glm::length(Velocity) * Step;
        // The last piece is cut so that the way after the bounce ends at Most(); the next call
        // then gives 0, which stops the caller's loop.
        const float left = HasBounced ? std::min(length, Most() - Travelled) : length;
        return left > 0.0001f ? left : 0;
    }
    void Fly(float pLength) {
        Position += WithLength(Velocity, 1) * pLength;
        Travelled += HasBounced ? pLength : 0;
    }
    void Bounce(const glm::vec3& pPoint, const glm::vec3& pNormal) {
        // Mirrors the velocity at the surface: (3, 0, 4) against a normal of (0, 0, -1) becomes
        // (3, 0, -4). With a gain of 0.1 the speed of 5 grows to 5.5, if the limits allow it.
        const glm::vec3 back = Velocity - 2 * glm::dot(Velocity, pNormal) * pNormal;
        const float speed = glm::length(back) * (1 + Config.speedGainPerHit);
        Velocity = WithLength(back, std::clamp(speed, Config.minSpeed, Config.maxSpeed));
        Back = WithLength(Velocity, 1);
        // Puts the centre slightly more than the cast radius off the surface, so the next cast
        // doesn't start in touch with it.
        Position = pPoint + pNormal * (Config.ballCastRadius + 0.001f);
        HasBounced = true;
        // A fresh budget: four times the steps needed for Most() at the lowest speed, plus 8. With
        // Most() at 2 and 0.1 per step that is 88, raised to 200.
        const int steps = static_cast<int>(std::ceil(Most() / std::max(Step * Config.minSpeed, 0.01f))) * 4 + 8;
        Steps = std::clamp(steps, 200, 10000);
    }
};

}  // namespace

// ---- Where it goes

void AimGuideController::SimulateTrajectory(const glm::vec3& pMuzzle, const glm::vec3& pDirection, float pSpeed) {
    ClearTrajectory();
    const PinBallConfig* config = PinBallGameManager::Config();
    auto* world = Owner().GetInParents<Engine::PhysicsWorld>();
    if (!config || !world) {
        return;
    }
    Flight flight = {*config, pMuzzle + pDirection * 0.2f, pDirection * pSpeed};
    AddPoint(flight.Position, flight.Velocity);
    // Next() updates the velocity but not the position, so the direction has to be read after it,
    // and the marble moves on only when the cast is clear.
    while (const float length = flight.Next()) {
        const glm::vec3 direction = WithLength(flight.Velocity, 1);
        const auto hit =
            world->SphereCast({flight.Position, direction}, config->ballCastRadius, length, config->collisionLayer);
        if (!hit) {
            flight.Fly(length);
            AddPoint(flight.Position, flight.Velocity);
            continue;
        }
        PinBallBlock* block = hit->Collider->Owner().GetInParents<PinBallBlock>();
        const bool isSpike = Meet(block);
        const glm::vec3 marker = hit->Point + hit->Normal * (config->dotSize * 0.5f);
        if (flight.HasBounced) {
            if (glm::distance(marker, mPoints.back()) > 0.01f) {
                AddPoint(marker, flight.Velocity);
            }
            mSpikeHitPoint = isSpike ? static_cast<int>(mPoints.size()) - 1 : -1;
            break;
        }
        mWay.FirstHitPointIndex = static_cast<int>(mPoints.size());
        mWay.FirstHitBlock = block;
        mWay.FirstHitIsBlock = block != nullptr;
        mWay.FirstHitContactPoint = hit->Point;
        mWay.FirstHitNormal = hit->Normal;
        // Not done by AddPoint, as the two lists differ here: the drawn point is a marker on the
        // surface, the frame holds the marble's centre at contact. Both still grow together, so
        // FirstHitPointIndex fits either.
        mPoints.push_back(marker);
        mWay.Frames.push_back({flight.Position + direction * hit->Distance, flight.Velocity});
        if (isSpike) {
            break;
        }
        flight.Bounce(hit->Point, hit->Normal);
    }
    DrawTrajectory(pMuzzle.y);
}

void AimGuideController::AddPoint(const glm::vec3& pPoint, const glm::vec3& pVelocity) {
    mPoints.push_back(pPoint);
    mWay.Frames.push_back({pPoint, pVelocity});
}

bool AimGuideController::Meet(const PinBallBlock* pBlock) {
    const bool isSpike = pBlock && pBlock->blockType == BlockType::PowerupSpike;
    mMeetsBlock = mMeetsBlock || pBlock;
    mMeetsSpike = mMeetsSpike || isSpike;
    // The first block that isn't a powerup tints the whole path, even if the marble meets it only
    // after the bounce.
    if (pBlock && !pBlock->IsPowerup() && !mTint) {
        mTint = pBlock->RawColor();
    }
    return isSpike;
}

std::optional<float> AimGuideController::TryCalculateCorrectedAimAngle(const Aim& pAim, float pMin, float pMax,
                                                                       float pPreferred) const {
    const PinBallConfig* config = PinBallGameManager::Config();
    if (!config || pMin >= pMax || pAim.Speed <= 0 || PlanarDistance(pAim.Target, pAim.Pivot) <= 0.01f) {
        return std::nullopt;
    }
    // All angles first, then ever closer around the best.
    float best = FLT_MAX, bestAngle = std::clamp(pPreferred, pMin, pMax), low = pMin, high = pMax;
    // Each later pass searches one part to either side of the best. With a range of -60 to 60 the
    // parts are 3.75 degrees, then about 0.94, 0.23 and 0.06.
    for (int pass = 0; pass < 4; ++pass) {
        const int parts = pass == 0 ? 32 : 8;
        const float part = (high - low) / static_cast<float>(parts);
        for (int i = 0; i <= parts; ++i) {
            const float angle = low + static_cast<float>(i) * part;
            const float distance = DistanceToTarget(pAim, angle, *config);
            const bool nearer = std::abs(angle - pPreferred) < std::abs(bestAngle - pPreferred);
            if (distance < best - 0.000001f || (std::abs(distance - best) <= 0.000001f && nearer)) {
                best = distance;
                bestAngle = angle;
            }
        }
        low = std::max(pMin, bestAngle - part);
        high = std::min(pMax, bestAngle + part);
    }
    return best < FLT_MAX ? std::optional(std::clamp(bestAngle, pMin, pMax)) : std::nullopt;
}

// Squared, along the lines between the steps of a free flight.
float AimGuideController::DistanceToTarget(const Aim& pAim, float pAngle, const PinBallConfig& pConfig) {
    const glm::quat turn = pAim.Base * glm::angleAxis(glm::radians(pAngle), glm::vec3(0, 1, 0));
    glm::vec3 direction = turn * pAim.Direction;
    direction.y = 0;
    if (glm::dot(direction, direction) <= 0.0001f) {
        return FLT_MAX;
    }
    direction = glm::normalize(direction);
    // Taken relative to the target, so the length of place is the distance to it. In the 2D
    // vectors, y stands for the world's z.
    const glm::vec3 start = pAim.Pivot + turn * pAim.Muzzle + direction * 0.2f - pAim.Target;
    glm::vec2 place(start.x, start.z), velocity = glm::vec2(direction.x, direction.z) * pAim.Speed;
    float best = glm::dot(place, place);
    for (int steps = StepsBefore(pConfig); steps > 0; --steps) {
        velocity.y -= Step * pConfig.gravityZ;
        const float speed = glm::length(velocity);
        if (speed > pConfig.maxSpeed) {
            velocity *= pConfig.maxSpeed / speed;
        }
        const glm::vec2 way = velocity * Step;
        const float length = glm::dot(way, way);
        // How far into the step it is nearest to the target. From (-3, 1) with a way of (4, 0)
        // that is 12 / 16 = 0.75, which gives the point (0, 1) and a squared distance of 1; the
        // two ends alone would give 10 and 2.
        const float share = length <= 0.000001f ? 0 : std::clamp(-glm::dot(place, way) / length, 0.0f, 1.0f);
        const glm::vec2 nearest = place + way * share;
        best = std::min(best, glm::dot(nearest, nearest));
        place += way;
    }
    return best;
}

// ---- How it is drawn

void AimGuideController::ClearTrajectory() {
    mWay = {};
    mPoints.clear();
    mTint.reset();
    mMeetsBlock = mMeetsSpike = false;
    mSpikeHitPoint = -1;
    // The dots stay in their lists, switched off; with mShown at 0, PlaceDot uses them again from
    // the first.
    for (Dots& dots : mDots) {
        for (SceneObject* dot : dots.mObjects) {
            if (dot) {
                dot->SetActive(false);
            }
        }
        dots.mShown = 0;
    }
}

void AimGuideController::RecycleAllDots() {
    ClearTrajectory();
    for (Dots& dots : mDots) {
        for (SceneObject* dot : std::exchange(dots.mObjects, {})) {
            Tolvar::MiniGames::Release(dot);
        }
    }
}

float AimGuideController::LengthOf(size_t pStart, size_t pEnd) const {
    float length = 0;
    for (size_t i = pStart; i < pEnd; ++i) {
        length += glm::distance(mPoints[i], mPoints[i + 1]);
    }
    return length;
}

// Walks along the points until the distance is used up. Points that all but coincide are skipped,
// as they give no direction, and a distance beyond the end gives the end.
AimGuideController::Place AimGuideController::At(size_t pStart, size_t pEnd, float pDistance) const {
    Place place = {mPoints[pStart], {0, 0, 1}};
    for (size_t i = pStart; i < pEnd; ++i) {
        const float length = glm::distance(mPoints[i], mPoints[i + 1]);
        if (length > 0.0001f) {
            place.mTangent = (mPoints[i + 1] - mPoints[i]) / length;
            place.mPosition = mPoints[i] + place.mTangent * std::clamp(pDistance, 0.0f, length);
            if (pDistance <= length) {
                break;
            }
            pDistance -= length;
        }
    }
    return place;
}

void AimGuideController::DrawTrajectory(float pHeight) {
    mHeight = pHeight;
    if (mPoints.size() < 2) {
        return;
    }
    const size_t last = mPoints.size() - 1;
    const float total = LengthOf(0, last);
    // Index 0 is the start of the flight, so a real hit has at least 1 and 0 can stand for none.
    const auto hit = static_cast<size_t>(std::max(mWay.FirstHitPointIndex, 0));
    if (total <= 0.0001f) {
        return;
    }
    if (hit == 0) {
        return DrawRange(0, last, total, false, true, true);
    }
    const bool isSpike = mWay.FirstHitBlock && mWay.FirstHitBlock->blockType == BlockType::PowerupSpike;
    DrawRange(0, hit, total, false, true, false);
    PlaceDot(isSpike ? SpikeHit : Hit, {mPoints[hit], mPoints[hit] - mPoints[hit - 1]});
    if (hit < last) {
        const bool endsOnSpike = mSpikeHitPoint > 0;
        DrawRange(hit, last, total, true, false, !endsOnSpike);
        if (endsOnSpike) {
            PlaceDot(SpikeHit, {mPoints[last], mPoints[last] - mPoints[last - 1]});
        }
    }
}

void AimGuideController::DrawRange(size_t pStart, size_t pEnd, float pTotal, bool pAfterBounce, bool pWithStart,
                                   bool pWithEnd) {
    constexpr float Most = 256;
    const PinBallConfig& config = *PinBallGameManager::Config();
    const float length = LengthOf(pStart, pEnd), offset = LengthOf(0, pStart);
    if (length <= 0.0001f) {
        return;
    }
    // The farther away, the farther apart.
    const auto spacing = [&](float pDistance) {
        // The offset lets the spacing go on growing across the bounce. With a dotSpacing of 0.5
        // and an end multiplier of 3, dashes halfway along the total are 1 apart. The floor of
        // pTotal / Most limits the number of dots on a long path.
        const float share = std::clamp((offset + pDistance) / pTotal, 0.0f, 1.0f);
        const float wide = 1 + share * (std::max(config.dotSpacingEndMultiplier, 1.0f) - 1);
        return std::max(std::max(config.dotSpacing, 0.01f) * wide, pTotal / Most);
    };
    std::vector<float> samples;
    for (float at = pWithStart ? 0 : spacing(0); at < length - 0.0001f && static_cast<float>(samples.size()) < Most;
         at += spacing(at)) {
        samples.push_back(at);
    }
    if (!pWithEnd) {
        KeepClearOfHit(samples, pStart, pEnd);
    } else if (samples.size() >= 2 && length - samples.back() < samples.back() - samples[samples.size() - 2]) {
        // A last gap smaller than the one before is closed by moving the last dash to the end: 0,
        // 1, 2 with a length of 2.4 becomes 0, 1, 2.4. Otherwise the end gets a dash of its own.
        samples.back() = length;
    } else {
        samples.push_back(length);
    }
    for (const float sample : samples) {
        const float share = pAfterBounce ? std::clamp(sample / length, 0.0f, 1.0f) : 0;
        PlaceDot(Dash, At(pStart, pEnd, sample), 1 + (config.postBounceEndScale - 1) * share,
                 1 + (config.postBounceEndAlpha - 1) * share);
    }
}

// The last dash ends before the dot where the marble hits: it moves back, or goes.
void AimGuideController::KeepClearOfHit(std::vector<float>& pSamples, size_t pStart, size_t pEnd) {
    const PinBallConfig& config = *PinBallGameManager::Config();
    const float scale = Owner().Scale().x, apart = std::max(config.hitPointSpacingThreshold, 1.0f);
    const float dash = scale * mDots[Dash].mLength * config.dotSize;
    const float clearance = apart * (dash + scale * mDots[Hit].mLength * config.bouncePointSize) / 2;
    const auto isClear = [&](float pDistance) {
        return PlanarDistance(At(pStart, pEnd, pDistance).mPosition, mPoints[pEnd]) >= clearance;
    };
    while (!pSamples.empty() && !isClear(pSamples.back())) {
        if (isClear(0)) {
            float safe = 0, unsafe = pSamples.back();
            // Halves the stretch between a clear place and one too close, down to 1/4096 of it.
            // Only clear places are put into safe, so that is the one to use.
            for (int i = 0; i < 12; ++i) {
                const float middle = (safe + unsafe) / 2;
                (isClear(middle) ? safe : unsafe) = middle;
            }
            const size_t count = pSamples.size();
            // The dash moves back only if it stays far enough from the one before; otherwise it
            // goes, and the loop tests that one.
            if (count == 1 || PlanarDistance(At(pStart, pEnd, pSamples[count - 2]).mPosition,
                                             At(pStart, pEnd, safe).mPosition) >= apart * dash) {
                pSamples.back() = safe;
                return;
            }
        }
        pSamples.pop_back();
    }
}

void AimGuideController::PlaceDot(DotKind pKind, const Place& pPlace, float pScale, float pAlpha) {
    static const std::array<const char*, 3> sNames = {"DashDot", "HitDot", "SpikeHitDot"};
    const PinBallConfig& config = *PinBallGameManager::Config();
    Dots& dots = mDots[pKind];
    if (dots.mShown == dots.mObjects.size()) {
        const std::string& name = pKind == Dash  ? dotTemplateName
                                  : pKind == Hit ? hitDotTemplateName
                                                 : spikeHitDotTemplateName;
        SceneObject* made = Tolvar::MiniGames::Spawn(name, &Owner());
        if (!made) {
            return;
        }
        made->Name = sNames[pKind];
        if (const auto* picture = made->GetInChildren<Engine::SpriteRenderer>(true); picture && picture->Sprite) {
            dots.mLength = picture->Sprite->Size().x * std::abs(picture->Owner().LocalScale().x);
        }
        dots.mObjects.emplace_back(made);
    }
    SceneObject* dot = dots.mObjects[dots.mShown++];
    if (!dot) {
        return;
    }
    dot->SetActive(true);
    dot->SetPosition({pPlace.mPosition.x, mHeight + (pKind == Dash ? 0 : 0.5f), pPlace.mPosition.z});
    dot->SetLocalScale(std::max(pScale, 0.0f) * (pKind == Dash ? config.dotSize : config.bouncePointSize));
    if (pKind == Dash) {
        // The tangent is in world space, the angle in the owner's. If the owner is turned 90
        // degrees about x, the world's z is its y, and a dash along z gets 90 degrees.
        const glm::vec3 along = glm::inverse(Owner().Rotation()) * glm::vec3(pPlace.mTangent.x, 0, pPlace.mTangent.z);
        dot->SetLocalAngles({0, 0, glm::degrees(std::atan2(along.y, along.x))});
    }
    if (SceneObject* light = dot->FindDeep("sprite_pinball_aim_linelight")) {
        light->SetActive(mMeetsBlock && !mMeetsSpike);
    }
    // Set anew on each use, since a dot that is used again still has the colour and fade of its
    // last place.
    glm::vec4 color = mTint.value_or(pKind == Dash ? config.lineColor : config.bouncePointColor);
    color.a *= std::clamp(pAlpha, 0.0f, 1.0f);
    for (auto* picture : dot->GetAllInChildren<Engine::SpriteRenderer>(true)) {
        picture->Color = color;
    }
}

}  // namespace PinBall
