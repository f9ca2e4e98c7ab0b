using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The end piece of a secret path. Gives the prize once, when something touches it.</summary>
public sealed class SecretPathEnd : Component
{
    /// <summary>Set by the template.</summary>
    public PrizeToken token = null!;

    private bool active = true;

    public event Action? OnEnter;

    protected override void OnTriggerEnter(Collider other)
    {
        if (!active) return;
        token.BuildTension();
        Prizes.RevealLater(this, Reveal);
    }

    private void Reveal()
    {
        if (!active) return;
        active = false;
        token.Celebrate();
        token.Vanish();
        OnEnter?.Invoke();
    }
}
