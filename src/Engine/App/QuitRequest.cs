namespace Rollendra.Engine.App;

/// <summary>Passed to handlers of <see cref="Application.QuitRequested"/>, which can refuse it.</summary>
public sealed class QuitRequest
{
    public bool Refused { get; private set; }

    public void Refuse() => Refused = true;
}
