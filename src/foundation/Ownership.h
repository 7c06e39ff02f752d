#pragma once

#include "foundation/EkObject.h"

#include <cstdint>
#include <type_traits>
#include <utility>

// An object that is deleted with its holder only when the holder owns it.
template <class Object> class EkOwningPointer {
  public:
    EkOwningPointer() = default;
    explicit EkOwningPointer(Object* object, bool owns = true) : object(object), owns(owns) {}
    EkOwningPointer(EkOwningPointer&& other) noexcept
        : object(std::exchange(other.object, nullptr)), owns(other.owns) {}
    EkOwningPointer& operator=(EkOwningPointer other) noexcept {
        std::swap(object, other.object);
        std::swap(owns, other.owns);
        return *this;
    }
    ~EkOwningPointer() {
        if (owns) delete object;
    }

    Object* Get() const { return object; }
    Object* operator->() const { return object; }
    Object& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }

  private:
    Object* object = nullptr;
    bool owns = true;
};

// Something attached to an object by others: an owned or a borrowed object, or a plain number.
class EkTypedReference {
  public:
    enum Kind : int32_t { Borrowed = 0, Number = 1, Owned = 2 };

    EkTypedReference() = default;
    EkTypedReference(Kind kind, EkObject* object) : kind(kind), word(reinterpret_cast<intptr_t>(object)) {}
    explicit EkTypedReference(intptr_t number) : kind(Number), word(number) {}
    EkTypedReference(EkTypedReference&& other) noexcept
        : kind(std::exchange(other.kind, Borrowed)), word(std::exchange(other.word, 0)) {}
    EkTypedReference& operator=(EkTypedReference other) noexcept {
        std::swap(kind, other.kind);
        std::swap(word, other.word);
        return *this;
    }
    ~EkTypedReference() {
        if (kind == Owned) delete GetObject();
    }

    Kind GetKind() const { return kind; }
    EkObject* GetObject() const { return kind == Number ? nullptr : reinterpret_cast<EkObject*>(word); }
    intptr_t GetNumber() const { return word; }

  private:
    Kind kind = Borrowed;
    intptr_t word = 0;
};

// A word of flags for a class to derive from, which gives the bits their meaning.
template <int bits> class EkFlagManager {
  public:
    using Flags = std::conditional_t<bits == 16, uint16_t, uint32_t>;

    Flags GetFlags() const { return flags; }
    bool HasFlags(Flags wanted) const { return (flags & wanted) == wanted; }
    void SetFlags(Flags changed, bool on = true) { flags = Flags(on ? flags | changed : flags & ~changed); }

  protected:
    Flags flags = 0;
};
