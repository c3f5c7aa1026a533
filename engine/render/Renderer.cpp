/*
 * Keeps the list of enabled renderers and does the arithmetic of their boxes. Each renderer holds
 * its own index in the list, so it can leave without a search; whatever changes the list must
 * change mIndex too.
 */
#include "engine/render/Renderer.h"

#include "engine/render/DrawList.h"

#include <glm/common.hpp>

namespace Engine {
namespace {

std::vector<Renderer*> sAll;

}  // namespace

void Bounds::Add(const glm::vec3& pPoint) {
    Min = glm::min(Min, pPoint);
    Max = glm::max(Max, pPoint);
}

void Bounds::Add(const Bounds& pOther) {
    Min = glm::min(Min, pOther.Min);
    Max = glm::max(Max, pOther.Max);
}

Bounds Bounds::Transformed(const glm::mat4& pMatrix) const {
    if (Empty()) {
        return {};
    }
    glm::vec3 center(pMatrix * glm::vec4(Center(), 1));
    glm::vec3 half = Extent();
    // Each axis counts with its absolute value, so turned boxes stay covered: half sizes of 1,
    // turned by 45 degrees, reach about 1.41.
    glm::vec3 reach = glm::abs(glm::vec3(pMatrix[0])) * half.x + glm::abs(glm::vec3(pMatrix[1])) * half.y +
                      glm::abs(glm::vec3(pMatrix[2])) * half.z;
    return {center - reach, center + reach};
}

Look Renderer::LookOf(const Texture* pTexture) const {
    return {Material.get(), pTexture, Block.Empty() ? nullptr : &Block, Masking,
            Window ? std::optional(*Window) : std::nullopt};
}

void Renderer::Describe(Fields& pFields) {
    pFields("order", Order);
    pFields("visible", Visible);
    pFields("masking", Masking);
    pFields("material", Material);
}

void Renderer::OnEnable() {
    mIndex = sAll.size();
    sAll.push_back(this);
}

void Renderer::OnDisable() {
    // The last one fills the gap, so the list keeps no order.
    sAll.back()->mIndex = mIndex;
    sAll[mIndex] = sAll.back();
    sAll.pop_back();
}

void Renderer::MoveTo(size_t pIndex) {
    sAll[pIndex] = this;
    mIndex = pIndex;
}

std::span<Renderer* const> Renderer::All() {
    return sAll;
}

}  // namespace Engine
