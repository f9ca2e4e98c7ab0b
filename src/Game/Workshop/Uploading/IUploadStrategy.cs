namespace Rollendra.Game.Workshop;

/// <summary>Uploads a packed item to a service. Not implemented by the game, which only packs and checks items.</summary>
public interface IUploadStrategy
{
    Task UploadIt(ItemInfo info, string path, ulong id, Action<float> progress);
}
