using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Objects;

/// <summary>A message over a point in the world. Its letters appear one after the other.</summary>
public sealed class WorldMessage : Component, IView, IHideShowAnimation
{
    private const float StartWidth = 125;
    private const float FullWidth = 500;
    private const float MinHeight = 150;
    private const float Margin = 8;
    private const float LettersPerSecond = 10;
    private const float FadeSeconds = 0.2f;

    /// <summary>The size of the letters of a long text, compared with the default size.</summary>
    private const float SmallerLetters = 0.75f;

    /// <summary>The height that the clock needs at the top of the screen.</summary>
    private const float ClockRoom = 150;

    private Label messageText = null!;
    private CanvasGroup messageBody = null!;

    /// <summary>The point over which the message hangs.</summary>
    public Transform? PositionInWorld;

    /// <summary>The camera in whose view the message is shown. If null, this is the main camera.</summary>
    public Camera? Camera { get; set; }

    private string text = "";
    private Sequence? transition;
    private HideShowAnimation anima = null!;

    /// <summary>Shown in capitals. A new text hides the message until it is shown again.</summary>
    public string Text
    {
        get => text;
        set
        {
            transition?.Kill();
            text = value.ToUpperInvariant();
            FitLetters();
            messageText.Text = "";
            messageBody.Alpha = 0;
            SetWidth(StartWidth);
            var typingSeconds = text.Length / LettersPerSecond;

            // All three start at the same time.
            transition = Tween.Sequence()
                .Insert(0, messageBody.DoFade(1, FadeSeconds))
                .Insert(0, Tween.To(() => Body.Size.x, SetWidth, FullWidth, 0.33f))
                .Insert(0, Tween.To(() => messageText.Text.Length, ShowLetters, text.Length, typingSeconds).Eased(Ease.Linear));
            transition.OwnedBy(this);
            anima = new HideShowAnimation(transition);
        }
    }

    private RectTransform Body => (RectTransform)messageBody.Transform;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        messageBody = Box(Style.Ink0.WithAlpha(Style.RacePanelOpacity), Style.PanelRadius)
            .At(Corner.BottomLeft, 0, 0, FullWidth, MinHeight).Pivoted(Corner.Bottom)
            .Holds(messageText = Widgets.Text("", Style.SmallButton, align: TextAlign.Center).Fill(24, Margin, 24, Margin)
                .With(label =>
                {
                    label.Wrap = true;
                    label.AutoSize = true;
                }))
            .AddCanvasGroup());

    public void Show(bool animate) => anima.Show(animate);

    public void Hide(bool animate) => anima.Hide(animate);

    /// <summary>Hides the message, and destroys it after some seconds. If letters of a long text are left by then, they fade out.</summary>
    public void HideAndDestroy(float seconds)
    {
        Hide(animate: true);

        // Hide() plays the transition backwards. It has to end here, because it changes the opacity too.
        messageBody.DoFade(0, FadeSeconds).Delayed(seconds - FadeSeconds).OnStart(() => transition?.Kill()).OwnedBy(this);
        DestroyLater(SceneObject, seconds);
    }

    /// <summary>Shrinks the letters of a text that doesn't fit into the default box. A larger box would hide the marble.</summary>
    private void FitLetters()
    {
        SetWidth(FullWidth);
        messageText.Text = text;
        messageText.Size = Style.SmallButton.Size;
        if (messageText.PreferredHeight + 2 * Margin > MinHeight) messageText.Size *= SmallerLetters;
    }

    private void SetWidth(float width) => Body.SizeDelta = Body.SizeDelta with { x = width };

    private void ShowLetters(float count) => messageText.Text = text[..Math.Clamp((int)count, 0, text.Length)];

    /// <summary>Keeps the message over its point in the world, but inside the player's viewport and below the clock.</summary>
    protected override void AfterUpdate()
    {
        if (PositionInWorld is not { IsAlive: true } target || (Camera ?? Camera.Main) is not { } camera) return;
        var positionInViewport = camera.WorldToViewportPoint(target.Position);

        // Points behind the camera are mirrored on the screen.
        if (positionInViewport.z < 0 && !camera.Orthographic) positionInViewport = Vector3.One - positionInViewport;
        var viewport = camera.Viewport;
        var canvas = messageBody.GetComponentInParent<Canvas>()!;
        var screenSize = ((RectTransform)canvas.Root.Transform).Size;
        var viewportSize = viewport.Size * screenSize;

        // The message must not cover the clock or another player's viewport. If the text needs more room, its letters shrink. All heights
        // are measured from the bottom of the player's viewport.
        var roomBelowClock = (1 - viewport.y) * screenSize.y - ClockRoom;
        var maxTop = MathF.Min(viewportSize.y, roomBelowClock);
        var textHeight = messageText.PreferredHeight + 2 * Margin;
        var height = MathF.Max(MinHeight, MathF.Min(textHeight, maxTop));
        Body.SizeDelta = Body.SizeDelta with { y = height };

        var center = MathF.Max(FullWidth / 2, MathF.Min(positionInViewport.x * viewportSize.x, viewportSize.x - FullWidth / 2));
        var bottom = MathF.Max(0, MathF.Min(positionInViewport.y * viewportSize.y, maxTop - height));
        Body.AnchoredPosition = viewport.Min * screenSize + new Vector2(center, bottom);
    }
}
