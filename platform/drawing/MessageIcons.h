#pragma once

#include "platform/drawing/WindowSurface.h"

#include <optional>

namespace drawing {

enum class MessageIcon { Error, Question, Warning, Note };

std::optional<MessageIcon> FindMessageIcon(int resourceNumber);
IconImage PaintMessageIcon(MessageIcon kind);

} // namespace drawing
