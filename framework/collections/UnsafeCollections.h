#pragma once

#include "framework/collections/FastHashMap.h"
#include "framework/collections/FastList.h"
#include "framework/collections/KdTree2D.h"
#include "framework/collections/PriorityQueue.h"

#include <memory>

/// The collections that worker jobs fill. They need nothing of their own for that: one side uses a collection at a
/// time, and waits for the job before it looks again.
namespace ZelCollections {

/// What a job and the one who gives it work on both.
///
///     JobDataWrap<UnsafeList<int>> found = std::make_shared<UnsafeList<int>>();
///     Engine::Job search([found] { found->Add(1); });
template <class T>
using JobDataWrap = std::shared_ptr<T>;

namespace Unsafe {

constexpr int32_t Doubled(int32_t pSize) {
    return 2 * pSize;
}

template <class T>
using UnsafeArray = std::vector<T>;
template <class T>
using UnsafeList = Custom::FastList<T>;
template <class TKey, class TValue>
using UnsafeHashMap = Custom::FastHashMap<TKey, TValue, Doubled>;
template <class T>
using UnsafePriorityQueue = Custom::PriorityQueue<T>;
using UnsafeIntPriorityQueue = Custom::IntPriorityQueue;
using UnsafeKdTree2D = Custom::KdTree2D;

}  // namespace Unsafe
}  // namespace ZelCollections
