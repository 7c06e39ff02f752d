#pragma once

#include <random>
#include <string>

// Damaged copies of a good file, as they come from broken disks, other versions and bad people.
class Mutations {
  public:
    explicit Mutations(unsigned seed) : random(seed) {}

    // Bytes changed, cut off, repeated or moved.
    std::string DamageBytes(std::string file);
    // A document that can still be read, as far as it goes: numbers out of range, elements repeated and
    // nested.
    std::string DamageDocument(std::string document);

    size_t Below(size_t end) { return end > 0 ? random() % end : 0; }

  private:
    std::mt19937 random;
};

// How many to try: MUTATIONS asks for a search instead of a test.
int GetMutationCount(int usual);
