/*
 * Turns a scene object's position and rotation into a view of the world, converts points between
 * world, viewport and screen, and draws what the camera sees. Main and All read a list that
 * OnEnable and OnDisable keep. Render gathers the matching renderers, sorts them by a key made of
 * order and distance, lets them fill the draw list, and runs that into the target or, for an image
 * effect, into a picture of its own.
 */
#include "engine/render/Camera.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <bit>

namespace Engine {
namespace {

std::vector<Camera*> sCameras;

// What a camera sees, in the order of drawing when compared as numbers.
struct Seen {
    uint64_t mPlace;
    int mAge;
    Renderer* mRenderer;
    bool operator<(const Seen& pOther) const {
        return mPlace != pOther.mPlace ? mPlace < pOther.mPlace : mAge < pOther.mAge;
    }
};

// Order first, then distance, the farthest one being the smallest.
uint64_t Place(int pOrder, float pDistance) {
    // The bits of floats compare like the floats once negative ones are inverted and the others
    // get the top bit. Distance 2 gives -2, 0xC0000000, and so 0x3FFFFFFF; distance 1 gives
    // 0x407FFFFF, which is greater and is drawn later. Adding zero turns -0 into +0, which would
    // otherwise sort apart.
    auto bits = std::bit_cast<uint32_t>(-pDistance + 0.0f);
    bits = bits & 0x80000000u ? ~bits : bits | 0x80000000u;
    // Flipping the sign bit puts negative orders first: -1 becomes 0x7FFFFFFF and 0 becomes
    // 0x80000000. In the upper half, the order outweighs every distance.
    return static_cast<uint64_t>(static_cast<uint32_t>(pOrder) ^ 0x80000000u) << 32 | bits;
}

}  // namespace

Camera* Camera::Main() {
    auto main = std::find_if(sCameras.begin(), sCameras.end(),
                             [](const Camera* pCamera) { return pCamera->Owner().Tag == "MainCamera"; });
    return main == sCameras.end() ? nullptr : *main;
}

std::span<Camera* const> Camera::All() {
    // Sorts the list itself, and stably, so cameras of equal depth keep their order from call to
    // call. The returned span looks into that list and must not be used after a camera is enabled
    // or disabled.
    std::stable_sort(sCameras.begin(), sCameras.end(),
                     [](const Camera* pA, const Camera* pB) { return pA->Depth < pB->Depth; });
    return sCameras;
}

glm::vec2 Camera::PixelSize() const {
    const Device& device = Device::Get();
    return Target ? glm::vec2(Target->Width(), Target->Height()) : glm::vec2(device.ScreenWidth, device.ScreenHeight);
}

DrawList::View Camera::View() const {
    glm::vec2 size = PixelSize();
    float aspect = size.x / size.y;
    glm::quat turn = Owner().Rotation();
    glm::vec3 place = Owner().Position();
    // The world's z grows away from the camera.
    glm::mat4 projection = Orthographic ? glm::orthoLH_NO(-OrthographicSize * aspect, OrthographicSize * aspect,
                                                          -OrthographicSize, OrthographicSize, Near, Far)
                                        : glm::perspectiveLH_NO(glm::radians(FieldOfView), aspect, Near, Far);
    // The inverse of the object's rotation and position; the conjugate serves as the inverse while
    // the rotation has length 1. The object's scale has no part in it.
    glm::mat4 view = glm::translate(glm::mat4_cast(glm::conjugate(turn)), -place);
    return {projection * view, turn * glm::vec3(1, 0, 0), turn * glm::vec3(0, 1, 0), place};
}

glm::vec3 Camera::WorldToViewport(const glm::vec3& pPoint) const {
    glm::vec4 place = View().Projection * glm::vec4(pPoint, 1);
    float distance = glm::dot(pPoint - Owner().Position(), Owner().Forward());
    return {glm::vec2(place) / place.w * 0.5f + 0.5f, distance};
}

glm::vec3 Camera::ViewportToWorld(const glm::vec3& pPoint) const {
    Ray ray = ScreenRay(glm::vec2(pPoint) * PixelSize());
    glm::vec3 forward = Owner().Forward();
    float begin = glm::dot(ray.Origin - Owner().Position(), forward);
    // A slanted ray must go further to reach the same depth: at 60 degrees from forward the dot
    // product is 0.5, so a depth of 5 lies 10 units along it.
    return ray.Origin + ray.Direction * ((pPoint.z - begin) / glm::dot(ray.Direction, forward));
}

glm::vec3 Camera::WorldToScreen(const glm::vec3& pPoint) const {
    return WorldToViewport(pPoint) * glm::vec3(PixelSize(), 1);
}

glm::vec3 Camera::ScreenToWorld(const glm::vec3& pPoint) const {
    return ViewportToWorld(pPoint / glm::vec3(PixelSize(), 1));
}

Ray Camera::ScreenRay(const glm::vec2& pPoint) const {
    glm::vec2 size = PixelSize();
    glm::vec2 part = pPoint / size * 2.0f - 1.0f;
    float half = Orthographic ? OrthographicSize : std::tan(glm::radians(FieldOfView) / 2);
    glm::vec3 aside = Owner().Right() * (part.x * half * size.x / size.y) + Owner().Up() * (part.y * half);
    if (Orthographic) {
        return {Owner().Position() + aside, Owner().Forward()};
    }
    return {Owner().Position(), glm::normalize(Owner().Forward() + aside)};
}

void Camera::Render() {
    BeforeCull(*this);
    // Shared by all cameras to keep the memory between calls. A renderer's Draw must therefore not
    // call Render, which would clear the list that is being gone through.
    static std::vector<Seen> sSeen;
    static std::vector<size_t> sSlots;  // theirs in Renderer::All()
    sSeen.clear();
    sSlots.clear();
    glm::vec3 forward = Owner().Forward();
    glm::vec3 eye = Owner().Position();
    for (Renderer* renderer : Renderer::All()) {
        const SceneObject& object = renderer->Owner();
        if (renderer->Visible && CullingMask.Has(object.Layer) && renderer->Order >= FromOrder &&
            renderer->Order < ToOrder) {
            float distance = glm::dot(glm::vec3(object.WorldMatrix()[3]) - eye, forward);
            // Key 0 is the smallest there is; among renderers that share a key the id decides.
            sSeen.push_back(
                {renderer->mDrawnFirst ? 0 : Place(renderer->Order, distance), renderer->InstanceId(), renderer});
            sSlots.push_back(renderer->mIndex);
        }
    }
    // The slots that the seen renderers held are handed out again in drawing order: C, A and B
    // from slots 2, 5 and 7 become A in 2, B in 5 and C in 7. This waits until the loop over
    // Renderer::All() is done.
    if (!std::is_sorted(sSeen.begin(), sSeen.end())) {
        std::sort(sSeen.begin(), sSeen.end());
        for (size_t i = 0; i < sSeen.size(); ++i) {
            sSeen[i].mRenderer->MoveTo(sSlots[i]);  // the next frame has little to sort
        }
    }
    mList.Begin(View());
    for (const Seen& seen : sSeen) {
        try {
            seen.mRenderer->Draw(mList);
        } catch (...) {
            const SceneObject& object = seen.mRenderer->Owner();
            Log::CurrentException("drawing " + object.Name, object.InstanceId());
        }
    }

    Texture& target = Target ? *Target : Display::Screen();
    if (ImageEffect) {
        if (!mPicture || mPicture->Width() != target.Width() || mPicture->Height() != target.Height()) {
            mPicture = Texture::Create(target.Width(), target.Height());
        }
        // A camera that leaves what is there begins with nothing, not with the last frame.
        mList.Run(*mPicture, ClearMode::Color, Clear == ClearMode::Color ? Background : glm::vec4(0));
        ImageEffect(*mPicture, target);
    } else {
        mPicture.reset();
        mList.Run(target, Clear, Background);
    }
    AfterDraw(*this);
}

void Camera::Describe(Fields& pFields) {
    pFields("orthographic", Orthographic);
    pFields("size", OrthographicSize);
    pFields("fieldOfView", FieldOfView);
    pFields("near", Near);
    pFields("far", Far);
    pFields("depth", Depth);
    pFields("clear", Clear);
    pFields("background", Background);
    pFields("layers", CullingMask);
}

void ReadValue(const DataNode& pNode, LayerMask& pValue) {
    // The names replace the default of all layers, so an empty list lets no layer through. Layers
    // 0 and 3 give the bits 1 and 8, together 9.
    pValue.Bits = 0;
    for (const std::string& name : pNode.As<std::vector<std::string>>()) {
        int layer = Layers::Find(name);
        if (layer < 0) {
            pNode.Fail("has no layer " + name);
        }
        pValue.Bits |= 1u << layer;
    }
}

void Camera::OnEnable() {
    sCameras.push_back(this);
}
void Camera::OnDisable() {
    std::erase(sCameras, this);
}

}  // namespace Engine
