using System.Runtime.CompilerServices;
using Rollendra.Engine.Audio;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Objects;

/// <summary>Manages all skins: which are unlocked, and which ball wears which. The names of skins aren't case-sensitive.</summary>
public sealed class SkinManager
{
    /// <summary>Always unlocked, and worn by everybody who has no other.</summary>
    public const string Default = "default";

    private const string Folder = "Entities/Actor/Skins";

    private readonly Dictionary<string, (string Path, Lazy<Skin> Template)> skinPrefabs;
    private readonly Data<HashSet<string>> unlockedSkins;
    private readonly Data<AppSetttings> settings;
    private readonly ConditionalWeakTable<GameEntity, Skin> attached = [];

    /// <param name="userSkins">Storage for the list of unlocked skins, which is encrypted.</param>
    public SkinManager(JsonIoLayer userSkins, Data<AppSetttings> settings)
    {
        this.settings = settings;
        unlockedSkins = new(new EncryptJsonIoLayer(userSkins, Application.DeviceId), static () => [], asyncSave: false);
        Load();
        skinPrefabs = TemplateRegistry.In(Folder).ToDictionary(NameOf, path => (path, new Lazy<Skin>(() => MakeTemplate(path))));
    }

    /// <summary>One instance of each skin, from which hints and other properties can be read.</summary>
    public List<Skin> Skins => [.. skinPrefabs.Values.Select(skin => skin.Template.Value)];

    public List<string> UnlockedSkins => [.. unlockedSkins.Value];

    /// <summary>The stored list of unlocked skins.</summary>
    public IStoredRecord Store => unlockedSkins;

    /// <summary>Reloads the list of unlocked skins.</summary>
    public void Load()
    {
        unlockedSkins.Load();
        unlockedSkins.Value.Add(Default);
    }

    public bool HasSkin(string name) => unlockedSkins.Value.Contains(name.ToLowerInvariant());

    public void UnlockSkin(string name)
    {
        unlockedSkins.Value.Add(name.ToLowerInvariant());
        unlockedSkins.Save();
    }

    public string GetCurrentSkinName(PlayerSlot slot) =>
        settings.Value.Skins.TryGetValue(slot, out var name) && HasSkin(name) && Exists(name) ? name.ToLowerInvariant() : Default;

    /// <summary>Gives the ball the skin that its owner chose.</summary>
    public void SetCurrentSkin(GameEntity entity) => SetCurrentSkin(entity, entity.Owner.Slot);

    public void SetCurrentSkin(GameEntity entity, PlayerSlot slot) => SetSkin(entity, GetCurrentSkinName(slot));

    /// <summary>Does nothing for a skin that is locked.</summary>
    public void SetSkin(GameEntity entity, string skin)
    {
        if (HasSkin(skin) && Exists(skin)) SetSkinUnchecked(entity, skin);
    }

    /// <summary>Gives the ball a skin even if it is locked. Used for previews and ghosts.</summary>
    public Skin SetSkinUnchecked(GameEntity entity, string skin)
    {
        if (attached.Remove(entity, out var old) && old.IsAlive)
        {
            old.Detach();
            EngineObject.DestroyLater(old.SceneObject);
        }

        var newSkin = Make(skinPrefabs[skin.ToLowerInvariant()].Path);
        entity.Skin = newSkin;
        attached.Add(entity, newSkin);
        newSkin.Attach(entity);
        return newSkin;
    }

    /// <summary>Creates a copy of the skin that a ball wears, for a preview. The copy is silent and doesn't follow the ball.</summary>
    public Skin MakeLikeness(GameEntity ball)
    {
        // Let the components wake only after the changes below. Otherwise, the skin's sounds would start to play.
        using var hold = Waking.DeferAwake();
        var likeness = Make(skinPrefabs[GetSkin(ball)!.Name.ToLowerInvariant()].Path);
        likeness.Player = ball;
        likeness.InSync = false;
        likeness.Highlight = null;
        foreach (var source in likeness.GetComponentsInChildren<AudioSource>()) source.Enabled = false;
        return likeness;
    }

    /// <summary>Gives the ball this skin and saves the choice for the ball's owner. Does nothing for a locked skin.</summary>
    public void SetAndSaveSkin(GameEntity entity, string skin)
    {
        if (!HasSkin(skin)) return;
        if (entity.Owner is { } owner)
        {
            settings.Value.Skins[owner.Slot] = skin.ToLowerInvariant();
            settings.Save();
        }

        SetSkin(entity, skin);
    }

    /// <summary>The template of the skin that a player chose, or null while that skin is locked.</summary>
    public Skin? GetSkinForSlot(PlayerSlot slot) =>
        settings.Value.Skins.TryGetValue(slot, out var name) && HasSkin(name) ? GetSkin(name) : null;

    public Skin? GetSkin(GameEntity ball) => attached.TryGetValue(ball, out var skin) ? skin : null;

    public Skin? GetSkin(string id) => skinPrefabs.TryGetValue(id.ToLowerInvariant(), out var skin) ? skin.Template.Value : null;

    public bool Exists(string skin) => skinPrefabs.ContainsKey(skin.ToLowerInvariant());

    private static string NameOf(string path) => path[(path.LastIndexOf('/') + 1)..].ToLowerInvariant();

    private static Skin Make(string path, Transform? parent = null) =>
        TemplateRegistry.Create(path, parent).GetComponentInChildren<Skin>(includeInactive: true)
            ?? throw new InvalidOperationException($"[{path}] isn't a skin.");

    /// <summary>Creates an inactive instance of a skin, from which only properties are read. It survives scene changes.</summary>
    private static Skin MakeTemplate(string path)
    {
        var shelf = new SceneObject("Skin Template") { Active = false };
        shelf.SurviveSceneChanges();
        return Make(path, shelf.Transform);
    }
}
