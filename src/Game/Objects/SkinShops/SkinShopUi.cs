using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Objects;

/// <summary>The skin shop's panel, with a card for each skin on offer. It appears beside the ball of the shop's customer.</summary>
public sealed class SkinShopUi : Component, IView, ICancelHandler
{
    private const int CursorPriority = 2;
    private const int Columns = 3;
    private const float MinScale = 0.3f;

    private static int shown;

    private readonly List<SkinCardUi> cards = [];
    private RectTransform panel = null!;
    private GridLayout grid = null!;
    private GameEntity? customer;
    private SkinPreviews? skinPreview;
    private Dialog? hint;

    public event Action? OnClose;

    public static bool IsAnyShown => shown > 0;

    private static SkinManager Skins => Context.Instance.SkinManager;

    /// <summary>Whether other people are playing. If so, the panel must not block their input, because they continue to race.</summary>
    private static bool AreOthersPlaying =>
        GameManager.Instance?.GameplayManager?.Players.Count(ball => ball.GetComponent<HumanController>() is not null) > 1;

    void IView.Build()
    {
        this.OnLayer(UiLayer.Page).WithFocusScope(modal: !AreOthersPlaying).Holds(
            panel = Panel(
                    Row(
                        Icon(GoogleIcons.palette, 64),
                        Text("SKINS", Style.Title).Stretching(),
                        RoundButton(GoogleIcons.close, radius: 36).WhenClicked(Close)),
                    grid = Element<GridLayout>("Cards"))
                .At(Corner.Right, Ui.Space.Large, 0, 0, 0).FittingContent().Rect());
        SceneObject.AddComponent<NavigationSetActive>();
        grid.CellSize = SkinCardUi.Size;
        grid.Spacing = new Vector2(Ui.Space.Medium, Ui.Space.Medium + Style.Lip);
        grid.Columns = Columns;
        grid.Padding = new Padding(0, Ui.Space.Tiny, 0, Style.Lip);
    }

    /// <summary>Adds a card for each skin that this player may see.</summary>
    public void ShowSkins(GameEntity entity)
    {
        customer = entity;
        CursorManager.Instance?.AddAutoremove(SceneObject, CursorPriority, cursorVisble: true);
        if (AreOthersPlaying) SceneObject.AddComponent<UiNavOwner>().SetPlayer(entity.Owner.Slot);
        skinPreview = SkinPreviews.Create(entity.Owner);
        foreach (var skin in Skins.Skins)
        {
            var isOffered = skin.Available && (!skin.Secret || Skins.HasSkin(skin.Name));
            if (isOffered) cards.Add(MakeCard(skin, entity, skinPreview));
        }

        // Components are updated in the order in which they were enabled. Enable the previews last, to render hats after they have moved.
        skinPreview.Enabled = true;
        SelectWorn();
    }

    private SkinCardUi MakeCard(Skin skin, GameEntity entity, SkinPreviews previews)
    {
        var name = skin.Name.ToLowerInvariant();
        var card = grid.Add(View<SkinCardUi>());
        card.Unlocked = Skins.HasSkin(name);
        card.Hint = skin.Hint;
        card.Active = name == Skins.GetCurrentSkinName(entity.Owner.Slot);
        var preview = previews.setupLool(name, SkinCardUi.PictureSize);
        card.ShowSkin(preview, name);
        card.OnActive += () => Choose(card, entity, name);
        card.OnHint += LimitHintToCustomer;
        return card;
    }

    protected override void OnEnable()
    {
        shown++;

        // The panel is hidden while the pause menu is open, and needs the focus again afterwards.
        SelectWorn();
    }

    protected override void OnDisable()
    {
        shown--;

        // The hint may still be open when the race ends, the ball breaks or another player pauses the game.
        hint?.Close();
    }

    /// <summary>Keeps the panel inside its player's viewport, so that it doesn't cover those of the others in split screen.</summary>
    protected override void AfterUpdate()
    {
        if (customer?.Camera is not { IsAlive: true, Viewport: var view }) return;
        panel.AnchorMin = panel.AnchorMax = new Vector2(view.XMax, view.Center.y);
        var room = this.Rect().Size * view.Size - Vector2.One * (2 * Ui.Space.Large);
        var scaleToFit = MathF.Min(room.x / panel.Size.x, room.y / panel.Size.y);
        var scale = Vector3.One * Math.Clamp(scaleToFit, MinScale, 1);
        if (panel.LocalScale != scale) panel.LocalScale = scale;
    }

    /// <summary>If others are playing, limits a hint's dialog to the viewport and the input of the player who opened the shop.</summary>
    private void LimitHintToCustomer(Dialog dialog)
    {
        hint = dialog;
        if (!AreOthersPlaying) return;
        dialog.KeepTo(customer!.Camera is { IsAlive: true } camera ? camera.Viewport : new Rect(0, 0, 1, 1));
        dialog.SceneObject.AddComponent<UiNavOwner>().SetPlayer(customer.Owner.Slot);
    }

    private void SelectWorn() => cards.Find(card => card.Active)?.Select();

    private void Choose(SkinCardUi chosen, GameEntity entity, string name)
    {
        foreach (var card in cards) card.Active = card == chosen;
        var highlight = entity.Skin?.Highlight;
        Skins.SetAndSaveSkin(entity, name);
        entity.Skin!.Highlight = highlight;
    }

    public void OnCancel(UiEvent data) => Close();

    private void Close() => OnClose?.Invoke();

    protected override void OnDestroy() => DestroyLater(skinPreview?.SceneObject);
}
