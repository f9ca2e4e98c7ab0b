namespace Rollendra.Tools.WorkshopServer;

/// <summary>The ways in which the server can answer badly.</summary>
public enum Trouble
{
    None,

    /// <summary>Status 404 with the body "missing".</summary>
    Missing,

    /// <summary>Status 500.</summary>
    Fail,

    /// <summary>Only the first half, as if that were all.</summary>
    Broken,

    /// <summary>The connection breaks off half way.</summary>
    Cut,

    /// <summary>Begins after two seconds.</summary>
    Late,

    /// <summary>Takes four seconds.</summary>
    Slow,

    /// <summary>Doesn't say how long it is.</summary>
    NoLength,

    /// <summary>The connection stays open, but nothing more comes after the first half.</summary>
    Stall,

    /// <summary>A byte now and then, without end.</summary>
    Trickle,

    /// <summary>Data without end, as fast as the connection takes it.</summary>
    Endless,
}
