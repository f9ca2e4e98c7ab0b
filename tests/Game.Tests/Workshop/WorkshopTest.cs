using System.Diagnostics;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Workshop;
using Rollendra.Tools.WorkshopServer;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

/// <summary>The game in an empty scene, and a workshop that it reaches over real HTTP.</summary>
public abstract class WorkshopTest : ScreenTest
{
    protected const string LevelRecord = "level.json={ \"Version\": \"1.5.0\" }";
    protected const string CampaignRecord = "campaign.json={ \"Version\": \"1.5.0\" }";
    protected const string Tree = "block.json={ \"Item\": { \"Name\": \"root\" }, \"Children\": [{ \"Item\": { \"ID\": \"Start\" } }] }";

    private readonly TemporaryFolder items = new();
    private readonly TimeSpan idleTimeout = WorkshopConnection.IdleTimeout;

    protected WorkshopTest()
    {
        Server = new Server(new ItemFolder(items.Path));
        Context.Services.WorkshopAddress = Server.Address;
        Model = Page.SceneObject.AddComponent<WorkshopViewModel>();
    }

    protected Server Server { get; }
    protected WorkshopViewModel Model { get; }

    protected static IWorkshop Client => WorkshopViewModel.workshop;
    protected static LevelManager Catalogue => Context.Instance.LevelManager;

    public override void Dispose()
    {
        WorkshopConnection.IdleTimeout = idleTimeout;
        Server.Dispose();
        items.Dispose();
        base.Dispose();
        GC.SuppressFinalize(this);
    }

    protected static string[] LevelFiles(string folder) => [$"{folder}/{LevelRecord}", $"{folder}/{Tree}"];

    /// <summary>Puts an item on the server, and returns its record as the game gets it. Without files, the item is a small level.</summary>
    protected WorkshopItem Publish(StoredItem item, params string[] files)
    {
        Directory.Delete(Server.Items.Put(item), recursive: true);
        items.WithFiles([.. (files.Length > 0 ? files : [LevelRecord, Tree]).Select(file => $"{item.Id}/files/{file}")]);
        return Await(Client.GetById((ulong)item.Id));
    }

    /// <summary>Plays frames while the network takes its own time.</summary>
    protected void WaitUntil(Func<bool> condition)
    {
        for (var watch = Stopwatch.StartNew(); !condition(); Thread.Sleep(1))
        {
            if (watch.Elapsed > TimeSpan.FromSeconds(30)) Assert.Fail($"Waited in vain before: {string.Join(" | ", User.Texts)}");
            Host.Step();
        }
    }

    protected void WaitFor(string text) => WaitUntil(() => User.Sees(text));

    protected void Await(Task task)
    {
        WaitUntil(() => task.IsCompleted);
        task.GetAwaiter().GetResult();
    }

    protected T Await<T>(Task<T> task)
    {
        Await((Task)task);
        return task.Result;
    }

    protected Exception AwaitError(Task task) => Assert.ThrowsAny<Exception>(() => Await(task));

    /// <summary>All the user's campaigns and blocks, and what lies in temporary folders.</summary>
    protected string[] UserFiles() => [.. Data.Files().Where(file => file.Split('/')[0] is "Campaigns" or "Blocks" or "Temp")];

    protected static void ReloadCatalogues()
    {
        Catalogue.Reload();
        Context.Instance.GlobalBlockSource.Reload();
    }
}
