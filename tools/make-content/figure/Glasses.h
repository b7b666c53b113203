#pragma once

/// Writes round glasses that hang on the head's bone, held at the nose and both ears.
void MakeGlasses();
