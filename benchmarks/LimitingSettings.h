#pragma once

#include "dsp/EkDynamicsProcessorFollower.h"

#include <algorithm>

// A detector as a band of a new instance has it: level from 0.75 on, with a knee before.
inline EkDynamicsProcessorFollower::EkSettings GetLimitingSettings(double attack) {
    EkDynamicsProcessorFollower::EkSettings settings;
    settings.attack = attack;
    settings.release = 0.001;
    settings.link = 0;
    settings.curveDomain = TransferCurve::Squared;
    for (const double x : {0.0, 0.75, 1.0}) {
        EkEnvelopePoint& point = settings.curve.points.emplace_back();
        point.x = x;
        point.y = std::min(x, 0.75);
    }
    settings.curve.points[1].smoothingLeft = 1;
    return settings;
}
