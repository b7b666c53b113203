#pragma once

#include <optional>
#include <string>

/// Standard input, read line by line without ever waiting for it.
class StepPipe {
public:
    /// None while no whole line is there. The last one may lack its end.
    std::optional<std::string> Next();
    /// Whether nothing more comes.
    bool Closed() const { return closed_ && read_.empty(); }

private:
    std::string read_;
    bool closed_ = false;
};
