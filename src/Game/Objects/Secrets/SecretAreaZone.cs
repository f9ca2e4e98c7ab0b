using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A hidden spot that unlocks another level of the campaign. Once that level is unlocked, the spot no longer appears.</summary>
public sealed class SecretAreaZone : Component
{
    [field: Stored] public string LevelName { get; set => field = Prizes.CurrentLevelName(value); } = "";

    /// <summary>The whole secret area; set by the template, like the token.</summary>
    public SceneObject Root = null!;
    public PrizeToken token = null!;

    private bool touched;

    public bool ArenaFound
    {
        get => Prizes.Progress?.GetUnlocked(LevelName) ?? false;
        set => Prizes.SetUnlocked(LevelName, value);
    }

    protected override void Start()
    {
        if (ArenaFound) DestroyLater(Root);
    }

    protected override void OnTriggerEnter(Collider other)
    {
        if (touched) return;
        touched = true;
        token.BuildTension();
        Prizes.RevealLater(this, Reveal);
    }

    /// <summary>Lets the toy vanish, and unlocks the level if it is still locked.</summary>
    private void Reveal()
    {
        token.Vanish();
        if (ArenaFound) return;
        token.Celebrate();
        if (Prizes.Progress?.GetLevel(LevelName)?.Level is null) return;
        ArenaFound = true;
        Prizes.Announce("Level", LevelName.ToTitleCase());
    }
}
