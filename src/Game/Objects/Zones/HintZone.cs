using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Shows a message to the players whose balls roll in, each in their own view.</summary>
public sealed class HintZone : PreciseTrigger<GameEntity>
{
    private const float HideTime = 2;

    /// <summary>The height of the message above the zone's floor, in world units, however the zone is scaled.</summary>
    private const float Height = 2;

    public string messagePrefab = "";

    /// <summary>The point in the world over which messages are shown.</summary>
    public Transform messageParent = null!;

    [Stored] private string text = "SAMPLE TEXT...";

    /// <summary>Balls that share a view share a message.</summary>
    private readonly Dictionary<GameEntity, WorldMessage> messages = [];

    /// <summary>Messages that are being hidden.</summary>
    private readonly List<WorldMessage> leaving = [];

    public string Text
    {
        get => text;
        set
        {
            text = value;
            foreach (var shown in messages.Values)
            {
                shown.Text = value;
                shown.Show(animate: true);
            }
        }
    }

    protected override void OnEnter(GameEntity occupant)
    {
        // Bowling balls are enemies, which need no hints.
        if (occupant.GetComponent<BowlingBall>() is not null) return;
        var view = occupant.Camera ?? Camera.Main;
        var message = messages.Values.FirstOrDefault(shown => shown.Camera == view) ?? TryShowIn(view);
        if (message is not null) messages[occupant] = message;
    }

    protected override void OnExit(GameEntity occupant)
    {
        if (!messages.Remove(occupant, out var message)) return;
        var isStillRead = messages.ContainsValue(message);
        if (isStillRead || !message.IsAlive) return;
        message.HideAndDestroy(HideTime);
        leaving.Add(message);
    }

    protected override void OnDisable() => ReleaseOccupants();

    /// <summary>Returns null if the level's budget allows no further message.</summary>
    private WorldMessage? TryShowIn(Camera? view)
    {
        // A ball that comes back soon would see the new message over the old one.
        leaving.RemoveAll(message => !message.IsAlive);
        foreach (var old in leaving.Where(message => message.Camera == view)) DestroyLater(old.SceneObject);

        if (!LevelBudget.Current.AllowsOrReports(BudgetKind.Messages, 1, Name)) return null;
        var message = TemplateRegistry.Create(messagePrefab).GetComponent<WorldMessage>()!;
        LevelBudget.Current.Reserve(message, BudgetKind.Messages, 1);
        message.Text = text;
        message.Camera = view;

        // The message follows this transform on the screen.
        messageParent.Position = Transform.Position + Transform.Up * Height;
        message.PositionInWorld = messageParent;
        message.Show(animate: true);
        return message;
    }
}
