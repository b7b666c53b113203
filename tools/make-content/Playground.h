#pragma once

/// The map in which each thing that maps can have stands once, in a park; and `maps/Block`, of which their
/// corners are built.
void MakePlayground();
