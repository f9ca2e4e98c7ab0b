using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The loading screen. Covers the whole window, and shows what is being loaded.</summary>
public sealed class LoadingAnimation : Component, IView
{
    public float backgroundFadeTime = 0.1f;
    public float iconFadeTime = 0.02f;
    public float infoFadeTime = 0.02f;

    private HideShowAnimation transition = null!;
    private Sequence fades = null!;
    private SceneObject screen = null!;

    public LoadingBackground Background { get; private set; } = null!;
    public LoadingIcon Loading { get; private set; } = null!;
    public Label LoadingInfo { get; private set; } = null!;

    /// <summary>Whether the screen has faded in completely and isn't fading out again.</summary>
    public bool IsShown { get; private set; }

    /// <summary>Raised when the screen has faded in completely.</summary>
    public event Action? OnShown;

    /// <summary>Whether the loading screen blocks input. While it fades out, the interface behind it can already be used.</summary>
    private bool Blocking
    {
        set
        {
            Background.RaycastTarget = value;
            screen.GetComponent<FocusScope>()!.Enabled = value;
        }
    }

    public void UpdateInfo(string progressInfo) => LoadingInfo.Text = progressInfo.ToUpperInvariant() + "...";

    /// <summary>Hides the icon and the text after an error. The loading screen then is the background of the error dialog.</summary>
    public void Halt()
    {
        Show(animate: false);
        Loading.Enabled = false;
        LoadingInfo.Enabled = false;
        GetComponentInParent<Canvas>()!.PutOnTop(UiLayer.Page);
    }

    /// <summary>Undoes <see cref="Halt"/>, because loading continues.</summary>
    public void GoOn()
    {
        Loading.Enabled = true;
        LoadingInfo.Enabled = true;
        GetComponentInParent<Canvas>()!.PutOnTop(UiLayer.Loading);
    }

    public void Show(bool animate)
    {
        screen.Active = true;
        Blocking = true;
        transition.Show(animate);
        IsShown = fades.Progress >= 1;
    }

    public void Hide(bool animate)
    {
        Blocking = false;
        IsShown = false;
        transition.Hide(animate);
    }

    void IView.Build() => screen = this.Add(Area(
            Background = Element<LoadingBackground>().Fill(),
            Loading = Element<LoadingIcon>().At(Corner.Center, 0, 40, 300, 300),
            LoadingInfo = Text("", Style.Title, align: TextAlign.Center).WithoutMarkup().Wrapping().At(Corner.Center, 0, -220, 1600, 200))
        .Named("Loading Screen").Fill().WithFocusScope(modal: false).Hidden()).SceneObject;

    /// <summary>Creates the fade-in animation: first the background, then the icon, then the text.</summary>
    protected override void Awake()
    {
        Graphic[] parts = [Background, Loading, LoadingInfo];
        foreach (var part in parts) part.Color = part.Color.WithAlpha(0);
        Loading.RaycastTarget = false;
        fades = Tween.Sequence()
            .Append(Background.DOFade(1, backgroundFadeTime).Eased(Ease.InQuad))
            .Append(Loading.DOFade(1, iconFadeTime).Eased(Ease.OutQuad))
            .Append(LoadingInfo.DOFade(1, infoFadeTime).Eased(Ease.OutQuad));
        fades.OnComplete(() =>
        {
            IsShown = true;
            OnShown?.Invoke();
        });
        transition = new HideShowAnimation(fades);
    }

    /// <summary>Deactivates the loading screen after the fade-out, so that it isn't drawn any more.</summary>
    protected override void Update()
    {
        if (screen.Active && fades is { IsPlaying: false, Progress: <= 0 }) screen.Active = false;
    }
}
