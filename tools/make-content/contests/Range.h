#pragma once

/// What is seen and heard of a shooting range.
void MakeRange();
