#pragma once

/// What is seen and heard of duels: rosettes and ribbons, their motions, the countdown.
void MakeDuel();
