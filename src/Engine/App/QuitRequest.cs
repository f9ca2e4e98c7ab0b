namespace Rollendra.Engine.App;

/// <summary>The user wants to leave.</summary>
public sealed class QuitRequest
{
    public bool Refused { get; private set; }

    public void Refuse() => Refused = true;
}
