#pragma once

/// The outside services that record what users do. The shell delivers for those that get anything.
class AnalyticsSinks {
public:
    /// Adds all four to the hub.
    static void Install();
};
