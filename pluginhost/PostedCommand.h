#pragma once

#include "foundation/system/ThreadInvoker.h"

#include <functional>
#include <memory>

namespace Ardel::Audio::PluginHost {

// Can be executed on any thread, and runs its function on the invoker's thread. If the command is destroyed
// before that, the function isn't run.
class CPostedCommand final : public Core::ICommand {
public:
    // If `invoker` is null, Execute runs the function immediately. If `condition` returns false, Execute does
    // nothing; it is checked on the thread that calls Execute.
    CPostedCommand(System::IThreadInvoker* invoker, std::function<void()> function,
                   std::function<bool()> condition = {})
        : invoker_(invoker), function_(std::make_shared<const std::function<void()>>(std::move(function))),
          condition_(std::move(condition)) {}

    void Execute() override {
        if (condition_ && !condition_()) return;
        if (!invoker_) {
            const auto function = function_; // keeps the function alive if it destroys this command
            (*function)();
            return;
        }
        constexpr bool destroyAfter = true;
        invoker_->Post(new Core::CFunctionCommand([weak = std::weak_ptr(function_)] {
                           if (const auto function = weak.lock()) (*function)();
                       }),
                       destroyAfter);
    }

private:
    System::IThreadInvoker* const invoker_;
    const std::shared_ptr<const std::function<void()>> function_;
    const std::function<bool()> condition_;
};

} // namespace Ardel::Audio::PluginHost
