#pragma once

#include "foundation/system/ThreadInvoker.h"

#include <functional>
#include <memory>

namespace Ardel::Audio::PluginHost {

// Executed on any thread, it has its function run on another one; never after it has gone itself.
class CPostedCommand final : public Core::ICommand {
public:
    // Without an invoker the function runs at once. The condition is asked before, on the thread that
    // executes it.
    CPostedCommand(System::IThreadInvoker* invoker, std::function<void()> function,
                   std::function<bool()> condition = {})
        : invoker_(invoker), function_(std::make_shared<const std::function<void()>>(std::move(function))),
          condition_(std::move(condition)) {}

    void Execute() override {
        if (condition_ && !condition_()) return;
        if (!invoker_) return (*std::shared_ptr(function_))();
        invoker_->Post(new Core::CFunctionCommand([weak = std::weak_ptr(function_)] {
                           if (const auto function = weak.lock()) (*function)();
                       }),
                       true);
    }

private:
    System::IThreadInvoker* const invoker_;
    const std::shared_ptr<const std::function<void()>> function_;
    const std::function<bool()> condition_;
};

} // namespace Ardel::Audio::PluginHost
