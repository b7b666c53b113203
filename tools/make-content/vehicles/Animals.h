#pragma once

/// Writes the animals that can be rescued and ridden: their parts, and how they walk.
void MakeAnimals();
