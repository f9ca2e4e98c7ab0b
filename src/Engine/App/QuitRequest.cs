namespace Rollendra.Engine.App;

/// <summary>The user's wish to end the program. Handlers can refuse it.</summary>
public sealed class QuitRequest
{
    public bool Refused { get; private set; }

    public void Refuse() => Refused = true;
}
