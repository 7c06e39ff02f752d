#pragma once

#include "foundation/EkException.h"
#include "foundation/EkString.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

// The list of the whole system: a vector with the framework's index rules.
// Inserting and moving limit a bad index, removing throws "Index out of range.". Lists that own objects hold
// std::unique_ptr; RemoveAt hands the element out, so that it can be kept.
template <class Element> class EkList : public std::vector<Element> {
  public:
    using Base = std::vector<Element>;
    using Base::Base;

    int GetCount() const { return int(this->size()); }

    Element& Add(Element element) { return this->emplace_back(std::move(element)); }

    int Insert(int index, Element element) {
        index = std::clamp(index, 0, GetCount());
        this->insert(this->begin() + index, std::move(element));
        return index;
    }

    // Before the first element that is not less.
    template <class Less = std::less<>> int InsertSorted(Element element, Less less = {}) {
        auto place = std::lower_bound(this->begin(), this->end(), element, less);
        return int(this->insert(place, std::move(element)) - this->begin());
    }

    Element RemoveAt(int index) {
        if (index < 0 || index >= GetCount()) throw EkException(u"Index out of range.");
        Element element = std::move((*this)[size_t(index)]);
        this->erase(this->begin() + index);
        return element;
    }

    void Truncate(int count) {
        if (count < GetCount()) this->erase(this->begin() + std::max(count, 0), this->end());
    }

    void Clear() { this->clear(); }

    void Move(int from, int to) {
        if (this->empty()) return;
        from = std::clamp(from, 0, GetCount() - 1);
        to = std::clamp(to, 0, GetCount() - 1);
        const auto first = this->begin();
        if (from < to) std::rotate(first + from, first + from + 1, first + to + 1);
        if (from > to) std::rotate(first + to, first + from, first + from + 1);
    }

    // Appends all elements to the other list and leaves this one empty.
    void TransferTo(EkList& other) {
        other.insert(other.end(), std::make_move_iterator(this->begin()),
                     std::make_move_iterator(this->end()));
        this->clear();
    }

    // Equal elements keep their order.
    template <class Less = std::less<>> void Sort(Less less = {}) {
        std::stable_sort(this->begin(), this->end(), less);
    }
};

// In a sorted list: the last element whose key is not above the given one, the first when all are above, -1
// in an empty list.
template <class Element, class Key, class GetKey>
int FindSortedNearest(const EkList<Element>& list, const Key& key, GetKey getKey) {
    const auto above =
        std::upper_bound(list.begin(), list.end(), key, [&](const Key& k, const Element& element) {
            return k < std::invoke(getKey, element);
        });
    return list.empty() ? -1 : std::max(int(above - list.begin()) - 1, 0);
}

// Sorted and searched without regard to case and accents.
class EkStringList : public EkList<EkString> {
  public:
    using EkList::EkList;

    void Sort() { EkList::Sort(EkTextLess{}); }
    int InsertSorted(EkString text) { return EkList::InsertSorted(std::move(text), EkTextLess{}); }
    int Find(std::u16string_view text) const;
    EkString Join(std::u16string_view separator) const;
};
