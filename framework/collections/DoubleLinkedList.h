/*
 * Keeps two linked lists, one of nodes in use and one of spare nodes, and moves nodes between them
 * by splicing. Values therefore stay where they are in memory, and a Node stays valid while others
 * come and go. Every way out goes through Remove, which hands the node back to the spare ones.
 */
#pragma once

#include <list>
#include <utility>

namespace ZelFramework::Core {

/// Values that come and go at both ends. Nodes are made ahead and used again.
template <class T>
class DoubleLinkedList {
public:
    using Node = typename std::list<T>::iterator;

    explicit DoubleLinkedList(size_t pInitialCapacity = 100) : mFree(pInitialCapacity) {}

    Node Push_Front(T pValue) { return Insert(mNodes.begin(), std::move(pValue)); }
    Node Push_Back(T pValue) { return Insert(mNodes.end(), std::move(pValue)); }

    // T() when the list is empty.
    T Pop_Front() { return mNodes.empty() ? T() : Remove(mNodes.begin()); }
    T Pop_Back() { return mNodes.empty() ? T() : Remove(std::prev(mNodes.end())); }
    T Peek_Front() const { return mNodes.empty() ? T() : mNodes.front(); }
    T Peek_Back() const { return mNodes.empty() ? T() : mNodes.back(); }

    void Move_Front(Node pNode) { mNodes.splice(mNodes.begin(), mNodes, pNode); }
    void Move_Back(Node pNode) { mNodes.splice(mNodes.end(), mNodes, pNode); }
    T Remove(Node pNode) {
        // Leaves T() behind, so that a spare node does not hold on to what the old value owned.
        T value = std::exchange(*pNode, T());
        // To the front, where Insert takes from: a Node kept after its removal may soon stand for
        // another value.
        mFree.splice(mFree.begin(), mNodes, pNode);
        return value;
    }
    void Clear() {
        while (!mNodes.empty()) {
            Remove(mNodes.begin());
        }
    }

    size_t Size() const { return mNodes.size(); }
    auto begin() const { return mNodes.begin(); }
    auto end() const { return mNodes.end(); }

private:
    Node Insert(Node pPlace, T pValue) {
        if (mFree.empty()) {
            mFree.emplace_back();
        }
        const Node node = mFree.begin();
        *node = std::move(pValue);
        mNodes.splice(pPlace, mFree, node);
        return node;
    }

    std::list<T> mNodes;
    std::list<T> mFree;
};

}  // namespace ZelFramework::Core
