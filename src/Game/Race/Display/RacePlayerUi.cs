using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The overlay of one player's view: the place in the race, and at the end the time.</summary>
public sealed class RacePlayerUi : Component, IView
{
    private const float BadgeStep = 250;
    private const float BadgeMargin = 200;
    private const float BadgeHeight = 450;
    private const float TimeWidth = 840;
    private const float TimeHeight = 166;

    /// <summary>The opacity of a badge that covers a marble: in a shared view, marbles that lag behind roll under the badges.</summary>
    private const float ClearOpacity = 0.2f;

    /// <summary>In a split screen each view has a small canvas, so badge and time are enlarged there.</summary>
    private const float SplitScale = 1.5f;
    private static readonly Vector2 splitBadgePlace = new(-25, -370);

    private PolePosition polePosition = null!;
    private NameRevealAnimation ribbon = null!;
    private RaceText endRaceAchievement = null!;

    private RectTransform lane = null!;

    /// <summary>Null unless all players share one view. Decided once: the setting may change in the pause, but the view doesn't.</summary>
    private CanvasGroup? laneOpacity;
    private GameEntity owner = null!;

    public GameEntity Owner
    {
        get => owner;
        set
        {
            owner = value;
            polePosition.Player = owner.Owner;

            var line = (RectTransform)endRaceAchievement.Transform;
            if (Context.Settings?.CameraMode == CameraManager.Mode.Shared)
            {
                // In a shared view the badges stand side by side, and the times above each other to the right of them.
                var place = (int)owner.Owner.Slot;
                polePosition.Position = new Vector2(BadgeStep * place - BadgeMargin, BadgeHeight);
                endRaceAchievement.At(Corner.BottomRight, Space.Large, TimeHeight + line.Size.y * (place - 1), TimeWidth, line.Size.y);
                laneOpacity = lane.Fading();
                return;
            }

            lane.AnchoredPosition = splitBadgePlace;
            lane.LocalScale = Vector3.One * SplitScale;
            line.LocalScale = lane.LocalScale;
            line.SizeDelta = new Vector2(TimeWidth / SplitScale, RaceText.Height);
        }
    }

    public PolePosition Badge => polePosition;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        ribbon = View<NameRevealAnimation>(),

        // The badge's position is relative to the bottom of this lane, which lies below the screen's edge.
        lane = Area(polePosition = View<PolePosition>()).At(Corner.BottomLeft, 0, -200, 0, 0),
        endRaceAchievement = View<RaceText>().At(Corner.Bottom, 0, TimeHeight, TimeWidth, RaceText.Height));

    protected override void Awake()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += level => ribbon.colorize(level.UiColor);
    }

    protected override void AfterUpdate()
    {
        if (laneOpacity is null) return;
        var wanted = IsOverMarble() ? ClearOpacity : 1;
        laneOpacity.Alpha += Math.Clamp(wanted - laneOpacity.Alpha, -4 * Clock.Delta, 4 * Clock.Delta);
    }

    private bool IsOverMarble()
    {
        // The badge's area, including the name above it and the distance below it.
        var area = Neighbours.AreaOf(polePosition.Rect());
        area = new Rect(area.x, area.y - area.height * 0.67f, area.width, area.height * 1.85f);
        foreach (var ball in GameManager.Instance!.GameplayManager!.Players)
        {
            if (ball.Camera is not { } camera) continue;
            var seen = camera.WorldToViewportPoint(ball.Transform.Position);
            if (area.Contains(new Vector2(seen.x * Screen.Width, seen.y * Screen.Height))) return true;
        }

        return false;
    }

    /// <summary>Places this overlay over the camera's part of the screen.</summary>
    public void Attach(Camera camera)
    {
        var canvas = GetComponent<Canvas>()!;
        canvas.Mode = CanvasMode.Viewport;
        canvas.Camera = camera;
    }

    public void ShowMessage(string message, int time) => ribbon.Show(message, time);

    /// <summary>Marks the time with a dot in the player's colour, because in a shared view the times stand above each other.</summary>
    public void ShowLevelTime(string name, float time) => endRaceAchievement.Show(name, time, Extensions.hexToColor(owner.Owner.Color));

    /// <summary>Hides the badge and the time, which the results and their buttons would cover.</summary>
    public void HideForResults()
    {
        Badge.Hide();
        endRaceAchievement.SceneObject.Active = false;
    }

    public void UpdatePosition(float[] progress) => polePosition.UpdatePositions(progress);
}
