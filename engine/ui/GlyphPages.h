#pragma once

namespace engine {

class Texture;

namespace detail {
/// Signs are drawn onto pages, which go between two frames when there are many. A mesh that shows one is filled anew.
bool IsFormerPage(const Texture* texture);
}  // namespace detail

}  // namespace engine
