using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Marks where players begin.</summary>
public sealed class StartCheckpoint : Component
{
    public event Action? OnPlayersChanged;

    /// <summary>The numbers of the players who may start here.</summary>
    [BuilderField]
    [field: Stored]
    public IEnumerable<int> StartingPlayers
    {
        get;
        set
        {
            field = value;
            OnPlayersChanged?.Invoke();
        }
    } = new HashSet<int> { 1, 2, 3, 4 };

    /// <summary>How far away an arena's camera stands.</summary>
    [BuilderField][field: Stored] public float ArenaOffset { get; set; } = 20;

    /// <summary>Rotates the ring of starting places in an arena, in degrees.</summary>
    [BuilderField][field: Stored] public float Rotate { get; set; }
}
