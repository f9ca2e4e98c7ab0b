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

    /// <summary>How fast a badge turns clear, per second.</summary>
    private const float OpacitySpeed = 4;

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
            if (Context.Settings?.CameraMode == CameraManager.Mode.Shared) ArrangeForSharedView();
            else ArrangeForSplitScreen();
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

    /// <summary>The players' badges stand side by side, and their times above each other to the right of the badges.</summary>
    private void ArrangeForSharedView()
    {
        var playerNumber = (int)owner.Owner.Slot;
        polePosition.Position = new Vector2(BadgeStep * playerNumber - BadgeMargin, BadgeHeight);

        var lineHeight = ((RectTransform)endRaceAchievement.Transform).Size.y;
        var bottom = TimeHeight + lineHeight * (playerNumber - 1);
        endRaceAchievement.At(Corner.BottomRight, Space.Large, bottom, TimeWidth, lineHeight);
        laneOpacity = lane.AddCanvasGroup();
    }

    private void ArrangeForSplitScreen()
    {
        lane.AnchoredPosition = splitBadgePlace;
        lane.LocalScale = Vector3.One * SplitScale;

        var line = (RectTransform)endRaceAchievement.Transform;
        line.LocalScale = lane.LocalScale;
        line.SizeDelta = new Vector2(TimeWidth / SplitScale, RaceText.Height);
    }

    protected override void AfterUpdate()
    {
        if (laneOpacity is null) return;
        var targetOpacity = IsOverMarble() ? ClearOpacity : 1;
        var largestStep = OpacitySpeed * Clock.Delta;
        laneOpacity.Alpha += Math.Clamp(targetOpacity - laneOpacity.Alpha, -largestStep, largestStep);
    }

    /// <summary>Whether the badge covers a marble.</summary>
    private bool IsOverMarble()
    {
        // As fractions of the badge's height: the distance hangs below it, and the name stands out above it.
        const float heightBelow = 0.67f, wholeHeight = 1.85f;
        var badge = Neighbours.PixelAreaOf(polePosition.Rect());
        var area = new Rect(badge.x, badge.y - badge.height * heightBelow, badge.width, badge.height * wholeHeight);
        foreach (var ball in GameManager.Instance!.GameplayManager!.Players)
        {
            if (ball.Camera is not { } camera) continue;
            var viewportPoint = camera.WorldToViewportPoint(ball.Transform.Position);
            var screenPoint = new Vector2(viewportPoint.x * Screen.Width, viewportPoint.y * Screen.Height);
            if (area.Contains(screenPoint)) return true;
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
