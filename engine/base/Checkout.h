#pragma once

namespace engine {

/// Makes the checkout that the running program was built in the current folder, whatever folder it was started in.
void EnterCheckout();

}  // namespace engine
