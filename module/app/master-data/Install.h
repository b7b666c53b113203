#pragma once

namespace MasterData {

/// Answers what lower folders ask about maps and the service's settings. At the start of the application.
void Install();

}  // namespace MasterData
