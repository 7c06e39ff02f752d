#pragma once

#include "foundation/EkString.h"

#include <array>

// What a signal generator mixes its period from. All tables are made when the first one is asked for.

constexpr int periodLength = 8192;
using EkPeriod = std::array<float, periodLength>;

// The 16 shapes between which the shape position moves.
constexpr int baseShapeCount = 16;
const EkPeriod& GetBaseShape(int shape);

// How a step of the sequencer goes from its beginning to its end.
constexpr int stepCurveCount = 37;
using EkStepCurve = std::array<float, 1024>;
const EkStepCurve& GetStepCurve(int curve);
EkString GetStepCurveName(int curve);
