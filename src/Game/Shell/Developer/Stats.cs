using System.Text;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>An optional overlay with the frame rate and the state of each player's ball.</summary>
public sealed class Stats : Component, IView
{
    private readonly StringBuilder builder = new();
    private FPSCounter counter = null!;
    private Label text = null!;

    void IView.Build()
    {
        counter = SceneObject.AddComponent<FPSCounter>();
        this.OnLayer(UiLayer.Toast).Holds(
            text = Text("", Style.EditorField with { Edge = 4 }, align: TextAlign.Right).WithoutMarkup().WithEvenDigits()
                .Fill(right: Space.Medium, top: Space.Small));
        text.VerticalAlign = VerticalAlign.Top;
        text.LineHeight = 1.2f;
    }

    protected override void Update()
    {
        text.Enabled = Context.Settings.DebugStatsEnabled;
        if (!text.Enabled) return;

        builder.Clear();
        builder.Append($"FPS: {Math.Round(counter.FPS)}\n");
        builder.Append($"Resolution: {Screen.Width}x{Screen.Height}\n");
        if (!Application.IsHandheld) builder.Append($"{CursorManager.Instance}\n");

        // While a menu page is open, the game is paused, and the text about the balls would cover the page's controls.
        if (NavigationManager.Instance is not { HasPages: true })
            foreach (var ball in GameManager.Instance?.GameplayManager?.Players ?? []) Describe(ball);
        text.Text = builder.ToString();
    }

    private void Describe(GameEntity entity)
    {
        if (entity.Owner is not { ActorType: ActorType.Player } owner || entity.GetComponent<Ball>() is not { } ball) return;
        var velocity = entity.GetComponent<Rigidbody>()!.Velocity;
        var breakable = entity.GetComponent<BreakableBall>();
        var input = ActionInputManager.GetPlayerInput(owner.Slot);

        builder.Append($"\n{owner.Name}\n");
        builder.Append($"Input Direction: ({input.x:F2}, {input.y:F2})\n");
        builder.Append($"World Direction: ({ball.Direction.x:F2}, {ball.Direction.y:F2}, {ball.Direction.z:F2})\n");
        builder.Append($"SpeedXZ: {velocity.SetY(0).Length:F1}\n");
        builder.Append($"Speed: {velocity.Length:F1}\n");
        builder.Append($"TouchingGround: {ball.Grounded}\n");

        // The value is the impact that the ball withstands in an invincible zone. It is null, and so not shown, outside these zones.
        builder.Append($"Invincible: {breakable?.ForceOverride}\n");
        builder.Append($"LastImpact: {breakable?.LastImpact:0.##}\n");
    }
}
