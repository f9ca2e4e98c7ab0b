using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A gift that unlocks a skin when a ball touches it. If the skin is already unlocked, the gift is pale.</summary>
public sealed class SkinGrab : Component
{
    private const float OwnedAlpha = 0.35f;

    /// <summary>Set by the template.</summary>
    public PrizeToken token = null!;

    /// <summary>The name of the skin.</summary>
    [field: Stored] public new string Name { get; set; } = "";

    private bool CanUnlock => Prizes.Skins is { } skins && skins.Exists(Name) && !skins.HasSkin(Name);

    protected override void Start()
    {
        if (!CanUnlock) MakePale();
    }

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.GetComponent<GameEntity>() is not { } ball || !CanUnlock) return;
        token.BuildTension();
        Prizes.RevealLater(this, () => Give(ball));
    }

    private void Give(GameEntity ball)
    {
        if (ball is not { IsAlive: true, Alive: true } || !CanUnlock) return;
        token.Celebrate();
        Prizes.Skins!.UnlockSkin(Name);
        Prizes.Announce("Skin", $"\"{Name.ToTitleCase()}\"");
        MakePale();
    }

    private void MakePale() => new FadeGroup(token.toy.GetComponentsInChildren<MeshRenderer>()).Alpha = OwnedAlpha;
}
