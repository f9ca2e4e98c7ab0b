namespace Rollendra.Game.Blocks;

/// <summary>Maps the blocks of a level or of a placed group to the GUIDs by which they refer to each other.</summary>
public sealed class BlockGuidManager(int guidLength = BlockGuidManager.GuidLength)
{
    /// <summary>The length of the GUIDs in all levels.</summary>
    public const int GuidLength = 8;

    private readonly Dictionary<SceneObject, string> guidMap = [];
    private readonly Dictionary<string, SceneObject> guidMapReversed = [];

    /// <summary>Searched if this map has no match. Copied blocks have a map of their own, but may refer to blocks of the level.</summary>
    public BlockGuidManager? Outer { get; init; }

    public List<SceneObject> GameObjects => [.. guidMap.Keys];

    /// <summary>Gives the object a GUID of its own.</summary>
    public void Register(SceneObject gameObject) => SetGuid(Utils.GetUniqueHexNumber(guidMapReversed.Keys, guidLength), gameObject);

    public void SetGuid(string? guid, SceneObject gameObject)
    {
        if (string.IsNullOrEmpty(guid)) throw new ArgumentException("GUID cannot be null or empty.");
        if (guidMapReversed.TryGetValue(guid, out var holder))
            throw new ArgumentException($"GUID [{guid}] is already registered to [{holder.Name}]");
        if (guidMap.TryGetValue(gameObject, out var ownGuid))
            throw new ArgumentException($"Gameobject [{gameObject.Name}] is already registered to [{ownGuid}]");
        guidMap[gameObject] = guid;
        guidMapReversed[guid] = gameObject;
    }

    public void Remove(SceneObject gameObject)
    {
        if (!guidMap.Remove(gameObject, out var guid)) throw new ArgumentException($"GameObject [{gameObject.Name}] is not registered");
        guidMapReversed.Remove(guid);
    }

    public string? GetGuid(SceneObject? gameObject) =>
        gameObject is null ? throw new ArgumentException("GameObject cannot be null.") : Find(gameObject);

    public SceneObject? GetGameObject(string? guid) =>
        string.IsNullOrEmpty(guid) ? throw new ArgumentException("GUID cannot be null or empty.") : Find(guid);

    private string? Find(SceneObject gameObject) => guidMap.GetValueOrDefault(gameObject) ?? Outer?.Find(gameObject);

    private SceneObject? Find(string guid) => guidMapReversed.GetValueOrDefault(guid) ?? Outer?.Find(guid);
}
