using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A hidden area that unlocks another level of the campaign. It no longer appears once that level is unlocked.</summary>
public sealed class SecretAreaZone : Component
{
    [field: Stored] public string LevelName { get; set => field = Prizes.CurrentLevelName(value); } = "";

    /// <summary>The whole secret area; set by the template, like the token.</summary>
    public SceneObject Root = null!;
    public PrizeToken token = null!;

    private bool touched;

    /// <summary>Whether the level is unlocked. The setter saves this in the player's progress.</summary>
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

    /// <summary>Removes the prize token, and unlocks the level if it is still locked.</summary>
    private void Reveal()
    {
        token.Vanish();
        if (ArenaFound) return;

        // Throws confetti while the token disappears.
        token.Celebrate();
        var levelExists = Prizes.Progress?.GetLevel(LevelName)?.Level is not null;
        if (!levelExists) return;

        // Unlocks the level.
        ArenaFound = true;
        Prizes.Announce("Level", LevelName.ToTitleCase());
    }
}
