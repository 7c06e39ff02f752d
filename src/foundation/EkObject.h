#pragma once

// The root of everything that sends events or is owned without its type being known.
class EkObject {
  public:
    virtual ~EkObject() = default;

  protected:
    EkObject() = default;
    EkObject(const EkObject&) = default;
    EkObject& operator=(const EkObject&) = default;
};
