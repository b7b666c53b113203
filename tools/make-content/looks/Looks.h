#pragma once

/// Tables that give pictures other colours: `streaming/arcamera/`.
void MakeLooks();
