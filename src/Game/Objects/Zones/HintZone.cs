namespace Rollendra.Game.Objects;

/// <summary>Tells something to the balls that come by.</summary>
public sealed class HintZone : PreciseTrigger<GameEntity>
{
    private const float HideTime = 2;

    /// <summary>Of the message above the zone's floor, in units of the world however the zone is scaled.</summary>
    private const float Height = 2;

    /// <summary>The template of a world message.</summary>
    public string messagePrefab = "";

    /// <summary>Where the message hangs in the world.</summary>
    public Transform messageParent = null!;

    [Stored] private string text = "SAMPLE TEXT...";
    private WorldMessage? message;

    public string Text
    {
        get => text;
        set
        {
            text = value;
            if (message is not { } shown) return;
            shown.Text = value;
            shown.Show(animate: true);
        }
    }

    protected override void OnFirstEnter(GameEntity occupant)
    {
        message = TemplateRegistry.Create(messagePrefab).GetComponent<WorldMessage>()!;
        message.Text = text;
        messageParent.Position = Transform.Position + Transform.Up * Height;
        message.PositionInWorld = messageParent;
        message.Show(animate: true);
    }

    protected override void OnLastExit(GameEntity occupant)
    {
        if (message is not { } left) return;
        message = null;
        left.Hide(animate: true);
        After(Wait.Seconds(HideTime), () => DestroyLater(left.SceneObject));
    }
}
