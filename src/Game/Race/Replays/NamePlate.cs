/*
 * Keeps a screen-space label over a ball by moving its anchors. For sets the ball, colours and
 * text once, and AfterUpdate then reads the ball's current camera anew, so the plate follows
 * camera switches.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Shows a player's name above the ball during a replay.</summary>
public sealed class NamePlate : Component, IView
{
    private const float HeightAboveBall = 0.7f;
    private const int MaxNameLength = 16;

    /// <summary>
    /// AfterUpdate uses this without a null check, so create plates through For.
    /// </summary>
    private GameEntity owner = null!;
    private Shape plate = null!;
    private Label playerName = null!;

    public static NamePlate For(GameEntity ball)
    {
        var namePlate = View<NamePlate>();
        var name = ball.Owner.Name ?? "";
        namePlate.owner = ball;
        namePlate.plate.Color = Extensions.hexToColor(ball.Owner.Color);
        namePlate.playerName.Color = Style.TextOn(namePlate.plate.Color);
        // Math.Min keeps the range within names shorter than the limit.
        namePlate.playerName.Text = name[..Math.Min(name.Length, MaxNameLength)].ToUpperInvariant();
        return namePlate;
    }

    void IView.Build() => this.Fill().Holds(
        plate = Box(Style.Ink2, Shape.Pill).Stroked(Color.White, Style.Stroke).At(Corner.Bottom, 0, 0, 0, 56).FittingContent(height: false)
            .With(box => box.AsRow(gap: 0, playerName = Text("", Style.SmallButton).WithoutMarkup())
                .Padded(new Padding(Space.Medium, 0))));

    /// <summary>Keeps the name above the ball, and hides it when the ball isn't in view.</summary>
    protected override void AfterUpdate()
    {
        var camera = owner.Camera;
        plate.SceneObject.Active = camera != null;
        if (camera is null) return;

        var viewportPoint = camera.WorldToViewportPoint(owner.Transform.Position + camera.Transform.Up * HeightAboveBall);
        // The test on z rejects points behind the camera, whose x and y can still fall between 0
        // and 1.
        plate.SceneObject.Active = viewportPoint is { x: > 0 and < 1, y: > 0 and < 1, z: > 0 };

        // In split screen, the viewport covers only a part of the screen.
        var view = camera.Viewport;
        // With a view at x 0.5 and width 0.5, a viewport x of 0.5 gives the anchor 0.75.
        var anchor = new Vector2(view.x + viewportPoint.x * view.width, view.y + viewportPoint.y * view.height);
        plate.Rect.AnchorMin = plate.Rect.AnchorMax = anchor;
    }
}
